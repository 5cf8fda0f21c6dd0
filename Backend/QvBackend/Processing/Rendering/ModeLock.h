// Keeps a change of the way of rendering apart from the host's blocks.

#pragma once

#include "InheritingMutex.h"

#include <atomic>

namespace Sampler
{

/// Changes lock it, and may nest. The audio thread only tries, and fails while a change waits: blocks that follow each
/// other without a pause would otherwise keep it out.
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
