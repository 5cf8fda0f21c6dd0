// The listeners of one property or event.

#pragma once

#include "Backend/Model/ListenerRegistry.h"

#include <functional>

namespace Sampler
{

/// Returns a callback that calls a member function of the object. The object must outlive the callback.
template <typename Object, typename Base, typename... Parameters>
auto createListener(Object* object, void (Base::*member)(Parameters...))
{
    return [object, member](Parameters... arguments) { (object->*member)(std::forward<Parameters>(arguments)...); };
}

/// Thread-safe. Callbacks may call all functions of the collection. add() and remove() are const, so that you can
/// listen to a const model.
///
/// A listener has to be removed before it is destroyed. A `Subscription` does this automatically.
template <typename... Args>
class ListenerCollection
{
public:
    using Callback = std::function<void(Args...)>;

    ListenerCollection() = default;
    /// If a notification is in progress, the remaining listeners aren't called. They would try to read the model that
    /// owns this collection, which is being destroyed.
    ~ListenerCollection() { registry->clear(); }
    ListenerCollection(const ListenerCollection&) = delete;
    ListenerCollection& operator=(const ListenerCollection&) = delete;

    /// If the key already exists, replaces its callback.
    void add(const ListenerKey& key, Callback callback) const
    {
        registry->add(key, std::make_shared<const Callback>(std::move(callback)));
    }

    template <typename Object, typename Base, typename... Parameters>
    void add(Object* object, void (Base::*member)(Parameters...)) const
    {
        add({object, member}, createListener(object, member));
    }

    /// If another thread is calling the listener at this moment, the call may continue after this function has
    /// returned.
    void remove(const ListenerKey& key) const { registry->remove(key); }

    template <typename Object, typename Member>
    void remove(Object* object, Member member) const
    {
        remove({object, member});
    }

    std::size_t size() const { return registry->size(); }

    /// Calls the listeners on the current thread. Listeners that are added during this call are only called from the
    /// next notification on. Listeners that are removed during this call aren't called any more. If a listener throws
    /// an exception, the remaining listeners aren't called, and the caller gets the exception.
    void notify(Args... arguments) { deliver(registry, arguments...); }

    /// Returns a pointer that expires when this collection is destroyed.
    std::weak_ptr<ListenerRegistry> getLivenessToken() const { return registry; }

protected:
    /// The parameter is a copy of the shared pointer. It keeps the registry alive if a listener destroys the
    /// collection.
    static void deliver(const std::shared_ptr<ListenerRegistry> listeners, const Args&... arguments)
    {
        if (listeners == nullptr || listeners->size() == 0)
            return;
        for (const auto& key : listeners->keys())
            if (const auto callback = std::static_pointer_cast<const Callback>(listeners->find(key));
                callback && *callback)
                (*callback)(arguments...);
    }

private:
    const std::shared_ptr<ListenerRegistry> registry = std::make_shared<ListenerRegistry>();
};

} // namespace Sampler
