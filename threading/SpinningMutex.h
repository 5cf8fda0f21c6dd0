// A shared mutex (for several readers or one writer). Locking it needs no system call if no thread has to wait.

#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace threading
{

/// If a thread has to wait, it sleeps for a fixed time and then tries again. While a writer is waiting, new readers
/// have to wait too.
class SpinningMutex
{
public:
    static constexpr std::uint16_t maxReaders = 65534;

    explicit SpinningMutex(std::int64_t sleepMicroseconds = 10) : sleepInterval(sleepMicroseconds) {}

    /// Waits until no thread holds the mutex.
    ~SpinningMutex() { lock(); }

    void lock();
    bool try_lock();
    void unlock() { writer = false; }

    void lock_shared();
    bool try_lock_shared();
    void unlock_shared() { --readers; }

private:
    void takeWriterFlag();

    const std::chrono::microseconds sleepInterval;
    std::atomic<bool> writer{false};
    std::atomic<std::uint16_t> readers{0};
};

} // namespace threading
