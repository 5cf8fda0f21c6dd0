// Adds a listener to a collection, and removes it automatically.

#pragma once

#include "Backend/Model/ModelListeningEntry.h"

#include <optional>

namespace Sampler
{

/// The listener is removed when this object is destroyed. Declare a subscription after all members that its callback
/// uses, so that it is destroyed before them. The collection may be destroyed before the subscription.
class [[nodiscard]] Subscription
{
public:
    Subscription() = default;

    template <typename... Args>
    Subscription(const ListenerCollection<Args...>& collection, typename ListenerCollection<Args...>::Callback callback)
        : registration(std::make_unique<Registration>())
    {
        // Use the address of the registration as the key, because it is unique and doesn't change when the subscription
        // is moved.
        const ListenerKey key(registration.get(), &ModelListeningEntry::remove);
        registration->entry.emplace(collection, key);
        collection.add(key, std::move(callback));
    }

private:
    struct Registration
    {
        ~Registration() { entry->remove(); }
        std::optional<ModelListeningEntry> entry;
    };

    std::unique_ptr<Registration> registration;
};

} // namespace Sampler
