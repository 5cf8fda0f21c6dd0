#include "Backend/Utilities/FreedMemory.h"

#include <malloc.h>

#include <algorithm>
#include <utility>

namespace Sampler
{

FreedMemory& FreedMemory::getInstance()
{
    static FreedMemory instance(std::chrono::seconds(5), std::chrono::minutes(3), [] { malloc_trim(0); });
    return instance;
}

FreedMemory::FreedMemory(std::chrono::milliseconds patienceToUse, std::chrono::milliseconds idleTimeToUse,
                         std::function<void()> function)
    : patience(patienceToUse),
      idleTime(idleTimeToUse),
      returnMemory(std::move(function)),
      thread([this](const std::stop_token& stop) { run(stop); })
{
}

void FreedMemory::returnMemorySoon()
{
    postpone(soon, patience);
}

void FreedMemory::returnMemoryWhenIdle()
{
    postpone(whenIdle, idleTime);
}

void FreedMemory::postpone(Clock::time_point& time, std::chrono::milliseconds delay)
{
    {
        const std::lock_guard lock(mutex);
        time = Clock::now() + delay;
    }
    hasChanged.notify_one();
}

void FreedMemory::run(const std::stop_token& stop)
{
    std::unique_lock lock(mutex);
    while (!stop.stop_requested())
    {
        const auto time = std::min(soon, whenIdle);
        if (hasChanged.wait_until(lock, stop, time, [&] { return time != std::min(soon, whenIdle); }) ||
            stop.stop_requested())
            continue;
        soon = whenIdle = never;
        if (isHostPlaying)
        {
            soon = Clock::now() + patience;
            continue;
        }
        lock.unlock();
        returnMemory();
        lock.lock();
    }
}

} // namespace Sampler
