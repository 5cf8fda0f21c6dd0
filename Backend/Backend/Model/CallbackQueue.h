// A lock-free queue of deferred calls.

#pragma once

#include "Backend/Model/StackCallback.h"

namespace Sampler
{

class CallbackQueue
{
public:
    static constexpr std::size_t capacity = 1024;

    CallbackQueue();
    ~CallbackQueue();

    /// Audio thread: no locks, no allocation. Takes the callback over; a full queue destroys it and answers false.
    bool push(StackCallback callback);

    /// Runs the calls that were pushed before it began, in that order. One that throws leaves the rest queued.
    void drain();

private:
    struct Records;
    const std::unique_ptr<Records> records;
};

} // namespace Sampler
