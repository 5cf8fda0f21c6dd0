// The lock under which an instance handles MIDI, and under which the lists that MIDI walks are changed.

#pragma once

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

namespace Sampler
{

/// Not recursive, but it knows its owner: a script that sends MIDI from inside it has to queue the events instead.
class MidiMutex
{
public:
    void lock();
    bool try_lock();
    bool try_lock_for(std::chrono::microseconds timeout);
    void unlock();

    bool isHeldByThisThread() const { return owner == std::this_thread::get_id(); }

    /// For code that is called both with and without the mutex. The result owns nothing when the caller already does.
    [[nodiscard]] std::unique_lock<MidiMutex> lockUnlessHeld();

private:
    std::mutex mutex;
    std::atomic<std::thread::id> owner{};
};

} // namespace Sampler
