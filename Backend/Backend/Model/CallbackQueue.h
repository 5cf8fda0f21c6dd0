// A lock-free queue of function calls that will run later.

#pragma once

#include "Backend/Model/StackCallback.h"

#include <chrono>

namespace Sampler
{

class CallbackQueue
{
public:
    using Clock = std::chrono::steady_clock;
    static constexpr std::size_t capacity = 1024;

    CallbackQueue();
    ~CallbackQueue();

    /// Called on the audio thread. Doesn't lock or allocate. If the queue is full, destroys the callback and returns
    /// false.
    bool push(StackCallback callback);

    /// Runs the calls in the queue in the order in which they were added. Some calls remain in the queue for the next
    /// drain(): those that are added while this function runs, and those that are left when the deadline is reached or
    /// a call throws an exception.
    void drain(Clock::time_point deadline = Clock::time_point::max());

    /// Returns true if the current thread is running the drain() function of any queue.
    static bool isDraining();

private:
    struct Records;
    const std::unique_ptr<Records> records;
};

} // namespace Sampler
