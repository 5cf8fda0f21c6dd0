// Keeps objects for reuse that the audio thread lets go of but must not destroy.

#pragma once

#include "SpinningMutex.h"

#include <cstddef>
#include <memory>
#include <mutex>
#include <utility>

namespace Sampler
{

/// Owns its items, the newest first. An item is its own link, a member `Item* nextIdle`, so `put` and `take` neither
/// allocate nor free. Any thread; the lock is held for the pointer work only.
template <typename Item>
class IdleList
{
public:
    IdleList() = default;
    ~IdleList() { trim(0); }

    void put(std::unique_ptr<Item> item)
    {
        const std::lock_guard lock(mutex);
        item->nextIdle = first;
        first = item.release();
    }

    /// Null when no item fits.
    template <typename Predicate>
    std::unique_ptr<Item> take(Predicate fits)
    {
        const std::lock_guard lock(mutex);
        for (Item** link = &first; *link != nullptr; link = &(*link)->nextIdle)
            if (fits(**link))
                return std::unique_ptr<Item>(std::exchange(*link, (*link)->nextIdle));
        return nullptr;
    }

    template <typename Predicate>
    std::size_t count(Predicate fits)
    {
        const std::lock_guard lock(mutex);
        std::size_t found = 0;
        for (const Item* item = first; item != nullptr; item = item->nextIdle)
            found += fits(*item);
        return found;
    }

    /// Destroys all but the newest items. Not for the audio thread.
    void trim(std::size_t keep)
    {
        for (Item* surplus = cutAfter(keep); surplus != nullptr;)
            delete std::exchange(surplus, surplus->nextIdle);
    }

private:
    Item* cutAfter(std::size_t keep)
    {
        const std::lock_guard lock(mutex);
        Item** link = &first;
        for (; keep > 0 && *link != nullptr; --keep)
            link = &(*link)->nextIdle;
        return std::exchange(*link, nullptr);
    }

    threading::SpinningMutex mutex;
    Item* first = nullptr;
};

} // namespace Sampler
