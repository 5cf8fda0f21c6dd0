// A recursive mutex. Locking it makes no system call, unless another thread holds it.

#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <thread>

namespace threading
{

/// If another thread holds the mutex, lock() sleeps for a fixed time between its attempts.
class RecursiveSpinningMutex
{
public:
    explicit RecursiveSpinningMutex(std::int64_t sleepMicroseconds = 10) : sleepInterval(sleepMicroseconds) {}

    void lock();
    bool try_lock();
    void unlock();

private:
    const std::chrono::microseconds sleepInterval;
    std::atomic<bool> locked{false};
    std::atomic<std::thread::id> owner{};
    std::int32_t depth = 0;
};

} // namespace threading
