// Handing work from the audio thread to the message thread, whether an editor is open or not.

#pragma once

#include "Backend/Model/StackCallback.h"
#include "Backend/Model/Subscription.h"

namespace Sampler
{

/// Audio thread: no locks, no allocation. The callback runs as soon as the message thread is free while a
/// MessageThreadPump exists. A full queue destroys it and answers false: keep a flag and queue one call for many
/// changes.
bool runOnMessageThread(StackCallback callback);

/// Work that must not be lost: it needs no place in the queue. Requests that come before it has run count as one.
class MessageThreadTask
{
public:
    explicit MessageThreadTask(std::function<void()> work);
    /// Waits for a run that another thread has begun.
    ~MessageThreadTask();

    /// Audio thread: no locks, no allocation.
    void request();

private:
    struct State;
    const std::shared_ptr<State> state;
    const Subscription polling;
};

/// Runs what runOnMessageThread() has queued and the tasks that were requested, now. Failures go to the console. For
/// the message thread, and for tests that have no message loop.
void runQueuedMessageThreadWork();

/// Has the message thread run the queued work, and rest while there is none. Every instance of the player holds one, so
/// that nothing of it outlives the plug-in's last instance.
class MessageThreadPump
{
public:
    MessageThreadPump();
    ~MessageThreadPump();

private:
    struct SharedWatch;
    const std::unique_ptr<SharedWatch> watch;
};

} // namespace Sampler
