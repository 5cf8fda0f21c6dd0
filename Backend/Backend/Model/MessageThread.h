// Handing work from the audio thread to the message thread, whether an editor is open or not.

#pragma once

#include "Backend/Model/StackCallback.h"

namespace Sampler
{

/// Audio thread: no locks, no allocation. The callback runs within about 10 ms while a MessageThreadPump exists. A
/// full queue destroys it and answers false: keep a flag and queue one call for many changes.
bool runOnMessageThread(StackCallback callback);

/// Runs what runOnMessageThread() has queued, now. Failures go to the console. For the message thread, and for tests
/// that have no message loop.
void runQueuedMessageThreadWork();

/// Keeps the timer alive that runs the queued work. Every instance of the player holds one, so that no timer outlives
/// the plug-in's last instance.
class MessageThreadPump
{
public:
    MessageThreadPump();
    ~MessageThreadPump();

private:
    struct SharedTimer;
    const std::unique_ptr<SharedTimer> timer;
};

} // namespace Sampler
