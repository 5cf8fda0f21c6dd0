// The part of `ListenerCollection` that doesn't depend on the types of the listeners' arguments.

#pragma once

#include "Backend/Model/ListenerKey.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace Sampler
{

/// Stores callbacks by their keys. Thread-safe. The mutex is never locked while a callback is called or destroyed,
/// because the callback may use the registry too.
class ListenerRegistry
{
public:
    using Callback = std::shared_ptr<const void>;

    /// If the key already exists, replaces its callback.
    void add(const ListenerKey& key, Callback callback);
    void remove(const ListenerKey& key);
    void clear();

    /// Returns null if the key doesn't exist.
    Callback find(const ListenerKey& key) const;
    std::vector<ListenerKey> keys() const;

    /// Called on the audio thread. Doesn't lock.
    std::size_t size() const { return count; }

private:
    using Entry = std::pair<ListenerKey, Callback>;

    mutable std::mutex mutex;
    std::vector<Entry> entries; // Sorted by key.
    std::atomic<std::size_t> count{0};
};

} // namespace Sampler
