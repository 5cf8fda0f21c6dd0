// A lock-free queue of deferred calls.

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

    /// Audio thread: no locks, no allocation. Takes the callback over; a full queue destroys it and answers false.
    bool push(StackCallback callback);

    /// Runs the calls that were pushed before it began, in that order. One that throws leaves the rest queued. None
    /// begins after the deadline: the rest keeps its order for the next drain, and takes no room from what is pushed
    /// meanwhile.
    void drain(Clock::time_point deadline = Clock::time_point::max());

    /// Whether this thread is running a queue's calls.
    static bool isDraining();

private:
    struct Records;
    const std::unique_ptr<Records> records;
};

} // namespace Sampler
