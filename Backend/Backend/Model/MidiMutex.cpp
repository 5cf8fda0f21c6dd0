#include "Backend/Model/MidiMutex.h"

namespace Sampler
{

void MidiMutex::lock()
{
    mutex.lock();
    owner = std::this_thread::get_id();
}

bool MidiMutex::try_lock()
{
    if (!mutex.try_lock())
        return false;
    owner = std::this_thread::get_id();
    return true;
}

bool MidiMutex::try_lock_for(std::chrono::microseconds timeout)
{
    const auto deadline = std::chrono::steady_clock::now() + timeout;
    while (!try_lock())
    {
        if (std::chrono::steady_clock::now() >= deadline)
            return false;
        std::this_thread::sleep_for(std::chrono::microseconds(10));
    }
    return true;
}

void MidiMutex::unlock()
{
    owner = std::thread::id();
    mutex.unlock();
}

std::unique_lock<MidiMutex> MidiMutex::lockUnlessHeld()
{
    return isHeldByThisThread() ? std::unique_lock<MidiMutex>() : std::unique_lock(*this);
}

} // namespace Sampler
