// What a listener collection stores, whatever its listeners' arguments are.

#pragma once

#include "Backend/Model/ListenerKey.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace Sampler
{

/// Callbacks by key. Any thread may call; no callback runs or is destroyed under the lock.
class ListenerRegistry
{
public:
    using Callback = std::shared_ptr<const void>;

    /// Replaces the callback of an equal key.
    void add(const ListenerKey& key, Callback callback);
    void remove(const ListenerKey& key);
    void clear();

    /// Null when the key isn't registered.
    Callback find(const ListenerKey& key) const;
    std::vector<ListenerKey> keys() const;

    /// Audio thread: no lock.
    std::size_t size() const { return count; }

private:
    using Entry = std::pair<ListenerKey, Callback>;

    mutable std::mutex mutex;
    std::vector<Entry> entries; // Sorted by key.
    std::atomic<std::size_t> count{0};
};

} // namespace Sampler
