// A list of objects that aren't in use at the moment, but will be reused. The audio thread can put objects into the
// list instead of destroying them, and take objects out instead of creating them.

#pragma once

#include "SpinningMutex.h"

#include <cstddef>
#include <memory>
#include <mutex>
#include <utility>

namespace Sampler
{

/// Owns its items. The newest item comes first. Each item needs a member `Item* nextIdle`, which points to the next
/// item, so `put` and `take` don't allocate or free memory. The functions can be called on any thread. They hold the
/// lock only for a moment.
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

    /// Removes the newest item for which `fits(item)` returns true, and returns it. Returns null if there is none.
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

    /// Keeps the newest items and destroys the others. Don't call this on the audio thread.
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
