// How real-time and worker threads keep listeners from running on them.

#pragma once

#include "Backend/Model/CallbackQueue.h"

namespace Sampler
{

/// A thread that sets this has its notifications queued for the message thread.
inline thread_local bool useAsyncTriggering = false;

/// Marks the calling thread for a scope.
class ScopedAsyncTriggering
{
public:
    ScopedAsyncTriggering() : before(std::exchange(useAsyncTriggering, true)) {}
    ~ScopedAsyncTriggering() { useAsyncTriggering = before; }
    ScopedAsyncTriggering(const ScopedAsyncTriggering&) = delete;
    ScopedAsyncTriggering& operator=(const ScopedAsyncTriggering&) = delete;

private:
    const bool before;
};

/// The notifications of all instances in the process. Only a master controller drains them, so they wait, and past the
/// queue's capacity are dropped, while no editor is open. Work that must be done goes through runOnMessageThread().
CallbackQueue& getAsyncHandlerQueue();

} // namespace Sampler
