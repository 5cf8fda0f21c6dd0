#include "RecursiveSpinningMutex.h"

namespace threading
{

void RecursiveSpinningMutex::lock()
{
    while (!try_lock())
        std::this_thread::sleep_for(sleepInterval);
}

bool RecursiveSpinningMutex::try_lock()
{
    const auto caller = std::this_thread::get_id();
    if (owner.load(std::memory_order_relaxed) != caller)
    {
        if (locked.exchange(true))
            return false;
        owner.store(caller, std::memory_order_relaxed);
    }
    ++depth;
    return true;
}

void RecursiveSpinningMutex::unlock()
{
    if (--depth > 0)
        return;
    owner.store({}, std::memory_order_relaxed);
    locked.store(false, std::memory_order_release);
}

} // namespace threading
