// An exclusive lock for what the audio thread shares with threads of a low priority.

#pragma once

#include <pthread.h>

#include <atomic>
#include <chrono>
#include <thread>

namespace threading
{

/// While a real-time thread waits, the owner runs at its priority. So the wait lasts as long as the owner works, and
/// not until a busy machine has time for it. The owner may take the lock again. It makes no system call while it is
/// free.
class InheritingMutex
{
public:
    InheritingMutex();
    ~InheritingMutex();
    InheritingMutex(const InheritingMutex&) = delete;
    InheritingMutex& operator=(const InheritingMutex&) = delete;

    void lock();
    bool try_lock();
    /// Threads may wait for one another in a ring, as long as one of them gives up.
    bool try_lock_for(std::chrono::microseconds timeout);
    void unlock();

    bool isHeldByThisThread() const { return owner.load(std::memory_order_relaxed) == std::this_thread::get_id(); }

private:
    bool waitBriefly();
    bool noteOwner(bool isTaken);

    pthread_mutex_t mutex{};
    std::atomic<std::thread::id> owner{};
    int depth = 0;
};

} // namespace threading
