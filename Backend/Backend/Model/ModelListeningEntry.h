// Objects that can remove a listener from its collection.

#pragma once

#include "Backend/Model/ListenerCollection.h"

namespace Sampler
{

class RemovableEntry
{
public:
    virtual ~RemovableEntry() = default;
    virtual void remove() = 0;
};

/// The destructor doesn't remove the listener, so call remove(). You can call it several times, and even after the
/// collection was destroyed.
class ModelListeningEntry : public RemovableEntry
{
public:
    template <typename... Args>
    ModelListeningEntry(const ListenerCollection<Args...>& collection, const ListenerKey& registeredKey)
        : registry(collection.getLivenessToken()), key(registeredKey)
    {
    }

    void remove() override
    {
        if (const auto alive = registry.lock())
            alive->remove(key);
    }

    bool operator==(const ModelListeningEntry& other) const
    {
        return key == other.key && registry.lock() == other.registry.lock();
    }

private:
    std::weak_ptr<ListenerRegistry> registry;
    ListenerKey key;
};

} // namespace Sampler
