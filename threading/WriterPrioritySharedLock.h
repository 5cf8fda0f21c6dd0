// A shared lock that lets a waiting writer in before new readers.

#pragma once

#include <atomic>
#include <mutex>
#include <shared_mutex>
#include <thread>

namespace threading
{

/// Not recursive in either mode. A waiting writer holds the gate, which every new reader has to pass.
class WriterPrioritySharedLock
{
public:
    void lock()
    {
        const std::lock_guard closed(gate);
        mutex.lock();
        writer = std::this_thread::get_id();
    }
    void unlock()
    {
        writer = std::thread::id();
        mutex.unlock();
    }
    /// Exclusively, that is.
    bool isHeldByThisThread() const { return writer == std::this_thread::get_id(); }

    void lock_shared()
    {
        gate.lock();
        gate.unlock();
        mutex.lock_shared();
    }
    void unlock_shared() { mutex.unlock_shared(); }

private:
    std::mutex gate;
    std::shared_mutex mutex;
    std::atomic<std::thread::id> writer{};
};

} // namespace threading
