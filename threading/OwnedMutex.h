// A mutex that can tell whether the calling thread holds it.

#pragma once

#include <atomic>
#include <mutex>
#include <thread>

namespace threading
{

/// A thread that already holds this mutex must not lock it again.
class OwnedMutex
{
public:
    void lock()
    {
        mutex.lock();
        owner = std::this_thread::get_id();
    }
    bool try_lock()
    {
        const bool isTaken = mutex.try_lock();
        if (isTaken)
            owner = std::this_thread::get_id();
        return isTaken;
    }
    void unlock()
    {
        owner = std::thread::id();
        mutex.unlock();
    }

    bool isHeldByThisThread() const { return owner == std::this_thread::get_id(); }

private:
    std::mutex mutex;
    std::atomic<std::thread::id> owner{};
};

} // namespace threading
