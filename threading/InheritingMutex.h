// A recursive mutex for data that the audio thread shares with low-priority threads.

#pragma once

#include <pthread.h>

#include <atomic>
#include <chrono>
#include <thread>

namespace threading
{

/// While a real-time thread waits for the mutex, the thread that holds the mutex runs at the same high priority
/// (priority inheritance). Otherwise, other programs on a busy machine could delay both threads.
///
/// Locking a free mutex makes no system call.
class InheritingMutex
{
public:
    InheritingMutex();
    ~InheritingMutex();
    InheritingMutex(const InheritingMutex&) = delete;
    InheritingMutex& operator=(const InheritingMutex&) = delete;

    void lock();
    bool try_lock();
    /// Returns false if another thread still holds the mutex after the timeout. If several threads wait for each
    /// other's mutexes in a circle, the deadlock ends as soon as one of them reaches its timeout.
    bool try_lock_for(std::chrono::microseconds timeout);
    void unlock();

    bool isHeldByThisThread() const { return owner.load(std::memory_order_relaxed) == std::this_thread::get_id(); }

private:
    bool waitBriefly();
    bool recordOwner(bool isTaken);

    pthread_mutex_t mutex{};
    std::atomic<std::thread::id> owner{};
    int depth = 0;
};

} // namespace threading
