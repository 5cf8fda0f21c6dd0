// A registration that ends with the object that holds it.

#pragma once

#include "Backend/Model/ModelListeningEntry.h"

#include <optional>

namespace Sampler
{

/// Declare it after the members that its callback uses, so that it ends first. The collection may end before it.
class [[nodiscard]] Subscription
{
public:
    Subscription() = default;

    template <typename... Args>
    Subscription(const ListenerCollection<Args...>& collection, typename ListenerCollection<Args...>::Callback callback)
        : registration(std::make_unique<Registration>())
    {
        // The registration's own address makes the key unique, however often the subscription moves.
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
