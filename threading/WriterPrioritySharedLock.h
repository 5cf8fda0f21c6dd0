// A shared mutex that gives priority to writers: while a writer is waiting, new readers have to wait too.

#pragma once

#include <atomic>
#include <mutex>
#include <shared_mutex>
#include <thread>

namespace threading
{

/// Not recursive, neither for readers nor for writers. While a writer waits for the current readers to finish, it holds
/// `gate`. New readers have to lock `gate` first, so the writer gets its turn before them.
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
    /// Returns true only if this thread has locked the mutex as a writer.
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
