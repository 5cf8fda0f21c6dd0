// Lets the audio thread and worker threads change models without running the listeners of the models. The notifications
// are queued, and the listeners run on the message thread.

#pragma once

#include "Backend/Model/CallbackQueue.h"

namespace Sampler
{

/// Set this to true on threads that must not run listeners. Their notifications are then queued for the message thread.
inline thread_local bool useAsyncTriggering = false;

/// Sets `useAsyncTriggering` on the current thread while this object exists.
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

/// Returns the queue for the notifications of all instances in this process. `MasterController` delivers them, but only
/// while an editor is open. Without an editor, the queue can become full, and new notifications are then lost. For work
/// that must not be lost, call runOnMessageThread() instead.
CallbackQueue& getAsyncHandlerQueue();

} // namespace Sampler
