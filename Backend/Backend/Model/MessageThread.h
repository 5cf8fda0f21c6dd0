// Hands work from other threads to the message thread, even if no editor is open. The audio thread can use these
// functions too.

#pragma once

#include "Backend/Model/StackCallback.h"
#include "Backend/Model/Subscription.h"

namespace Sampler
{

/// Queues the callback. The message thread runs it as soon as possible, provided that a MessageThreadPump exists.
/// Called on the audio thread. Doesn't lock or allocate.
///
/// If the queue is full, destroys the callback and returns false. To keep the queue short, don't queue a call for every
/// single change. Set a flag, and queue one call that handles all changes.
bool runOnMessageThread(StackCallback callback);

/// Work that the message thread does on request. Requests can't be lost, because they don't need space in a queue. If
/// there are several requests before the work runs, it runs only once.
class MessageThreadTask
{
public:
    explicit MessageThreadTask(std::function<void()> work);
    /// If the work is running on another thread, waits until it has finished.
    ~MessageThreadTask();

    /// Called on the audio thread. Doesn't lock or allocate.
    void request();

private:
    struct State;
    const std::shared_ptr<State> state;
    const Subscription polling;
};

/// Runs all calls that runOnMessageThread() has queued, and all tasks that were requested. Errors are reported to the
/// console. Tests without a message loop can call this function too.
void runQueuedMessageThreadWork();

/// While a MessageThreadPump exists, the message thread runs queued calls and requested tasks. Every instance of the
/// player has a pump. When the last one is destroyed, JUCE's event loop stops calling our code, because the host may
/// then unload the plug-in.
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
