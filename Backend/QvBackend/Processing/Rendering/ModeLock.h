// Prevents the host's audio thread from processing a block while the renderer is started, stopped or reconfigured.

#pragma once

#include "InheritingMutex.h"

#include <atomic>

namespace Sampler
{

/// A thread that changes the renderer calls lock(), even if it already holds the lock. The audio thread only calls
/// try_lock(). This fails even if another thread is still waiting for the lock. Otherwise that thread might wait
/// forever if the host processes blocks without a pause.
class ModeLock
{
public:
    void lock()
    {
        ++waiting;
        mutex.lock();
        --waiting;
    }

    bool try_lock() { return waiting == 0 && mutex.try_lock(); }
    void unlock() { mutex.unlock(); }
    bool isHeldByThisThread() const { return mutex.isHeldByThisThread(); }

private:
    threading::InheritingMutex mutex;
    std::atomic<int> waiting{0};
};

} // namespace Sampler
