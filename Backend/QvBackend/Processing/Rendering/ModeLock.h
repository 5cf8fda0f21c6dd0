// Prevents the host's audio thread from processing a block while the renderer is started, stopped or reconfigured.

#pragma once

#include "InheritingMutex.h"

#include <atomic>

namespace Sampler
{

/// A thread that changes the renderer calls lock(), and may call it again while it holds the lock. The audio thread
/// only calls try_lock(), which also fails while another thread is waiting for the lock. Otherwise the other thread
/// could wait forever if the host processes blocks without a pause.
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
