// Returns freed memory to the system, so that other programs can use it. Otherwise, the memory allocator would keep it.

#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace Sampler
{

/// Thread-safe. While memory is returned to the system, threads of the host that allocate memory may have to wait up to
/// half a second. So memory is only returned while the host isn't playing, and only once for several requests in a row.
class FreedMemory
{
public:
    static FreedMemory& getInstance();

    FreedMemory(std::chrono::milliseconds patience, std::chrono::milliseconds idleTime,
                std::function<void()> returnMemory);

    /// Call this after a lot of memory was freed, for example because all samples were unloaded.
    void returnMemorySoon();
    /// Call this after a small amount of memory was freed, for example that of a note. The memory is only returned to
    /// the system when this function hasn't been called again for some minutes.
    void returnMemoryWhenIdle();
    /// Called on the audio thread to store whether the host is playing. Doesn't lock or allocate.
    void setHostPlaying(bool isPlaying) { isHostPlaying.store(isPlaying, std::memory_order_relaxed); }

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
