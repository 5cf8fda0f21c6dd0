// Gives back to the system what the process has freed, which the allocator would keep.

#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace Sampler
{

/// Any thread. Meanwhile the whole host may have to wait for an allocation, up to half a second. So it happens on a
/// thread of its own, once for all that ends in a row, and not while the host plays.
class FreedMemory
{
public:
    static FreedMemory& getInstance();

    FreedMemory(std::chrono::milliseconds patience, std::function<void()> returnMemory);

    /// Something large has ended.
    void returnSoon();
    /// Audio thread: no locks, no allocation. What it says last holds also when no instance is left to tell.
    void noteHost(bool isPlaying) { isHostPlaying.store(isPlaying, std::memory_order_relaxed); }

private:
    void run(const std::stop_token& stop);

    const std::chrono::milliseconds patience;
    const std::function<void()> returnMemory;
    std::atomic<bool> isHostPlaying{false};
    std::mutex mutex;
    std::condition_variable_any hasChanged;
    bool isWanted = false;
    std::jthread thread;
};

} // namespace Sampler
