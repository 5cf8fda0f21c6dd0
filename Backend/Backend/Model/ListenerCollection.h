// The listeners of one property or event.

#pragma once

#include "Backend/Model/ListenerRegistry.h"

#include <functional>

namespace Sampler
{

/// A callback that calls a member function. It neither owns the object nor notices its end.
template <typename Object, typename Base, typename... Parameters>
auto createListener(Object* object, void (Base::*member)(Parameters...))
{
    return [object, member](Parameters... arguments) { (object->*member)(std::forward<Parameters>(arguments)...); };
}

/// Any thread may add, remove and notify at any time, also from inside a callback. Listening doesn't change what is
/// listened to, so it works through a const reference. A listener removes itself before it ends: by key, or by holding
/// a Subscription.
template <typename... Args>
class ListenerCollection
{
public:
    using Callback = std::function<void(Args...)>;

    ListenerCollection() = default;
    /// A notification that is under way calls nobody else: the listeners would read an owner that is gone.
    ~ListenerCollection() { registry->clear(); }
    ListenerCollection(const ListenerCollection&) = delete;
    ListenerCollection& operator=(const ListenerCollection&) = delete;

    /// Replaces the callback of an equal key.
    void add(const ListenerKey& key, Callback callback) const
    {
        registry->add(key, std::make_shared<const Callback>(std::move(callback)));
    }

    template <typename Object, typename Base, typename... Parameters>
    void add(Object* object, void (Base::*member)(Parameters...)) const
    {
        add({object, member}, createListener(object, member));
    }

    /// A call that another thread has already begun runs to its end.
    void remove(const ListenerKey& key) const { registry->remove(key); }

    template <typename Object, typename Member>
    void remove(Object* object, Member member) const
    {
        remove({object, member});
    }

    std::size_t size() const { return registry->size(); }

    /// Calls the listeners now, on this thread. One that is removed before its turn is skipped, one that is added
    /// meanwhile isn't called, and one that throws ends the notification.
    void notify(Args... arguments) { deliver(registry, arguments...); }

    /// Expires with the collection.
    std::weak_ptr<ListenerRegistry> getLivenessToken() const { return registry; }

protected:
    /// Holds the registry, because a listener may destroy the collection's owner.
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
