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

    FreedMemory(std::chrono::milliseconds patience, std::chrono::milliseconds idleTime,
                std::function<void()> returnMemory);

    /// Something large has ended.
    void returnSoon();
    /// Something small has ended, such as a note. Many leave much behind, which goes back once no more have ended for
    /// some minutes.
    void returnWhenIdle();
    /// Audio thread: no locks, no allocation. What it says last holds also when no instance is left to tell.
    void noteHost(bool isPlaying) { isHostPlaying.store(isPlaying, std::memory_order_relaxed); }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr auto never = Clock::time_point::max();

    void postpone(Clock::time_point& time, std::chrono::milliseconds delay);
    void run(const std::stop_token& stop);

    const std::chrono::milliseconds patience, idleTime;
    const std::function<void()> returnMemory;
    std::atomic<bool> isHostPlaying{false};
    std::mutex mutex;
    std::condition_variable_any hasChanged;
    Clock::time_point soon = never, whenIdle = never;
    std::jthread thread;
};

} // namespace Sampler
