// A shared lock that lets a waiting writer in before new readers.

#pragma once

#include <mutex>
#include <shared_mutex>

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
    }
    void unlock() { mutex.unlock(); }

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
};

} // namespace threading
