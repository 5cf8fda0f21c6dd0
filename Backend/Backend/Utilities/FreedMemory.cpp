#include "Backend/Utilities/FreedMemory.h"

#include <malloc.h>

#include <utility>

namespace Sampler
{

FreedMemory& FreedMemory::getInstance()
{
    static FreedMemory instance(std::chrono::seconds(5), [] { malloc_trim(0); });
    return instance;
}

FreedMemory::FreedMemory(std::chrono::milliseconds patienceToUse, std::function<void()> function)
    : patience(patienceToUse),
      returnMemory(std::move(function)),
      thread([this](const std::stop_token& stop) { run(stop); })
{
}

void FreedMemory::returnSoon()
{
    {
        const std::lock_guard lock(mutex);
        isWanted = true;
    }
    hasChanged.notify_one();
}

void FreedMemory::run(const std::stop_token& stop)
{
    const auto isAsked = [this] { return std::exchange(isWanted, false); };
    std::unique_lock lock(mutex);
    while (hasChanged.wait(lock, stop, isAsked))
    {
        while (hasChanged.wait_for(lock, stop, patience, isAsked) || (isHostPlaying && !stop.stop_requested()))
        {
        }
        if (stop.stop_requested())
            return;
        lock.unlock();
        returnMemory();
        lock.lock();
    }
}

} // namespace Sampler
