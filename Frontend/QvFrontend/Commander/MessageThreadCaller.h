// Lets another thread run functions on the message thread, and wait until they have finished.

#pragma once

#include <functional>
#include <memory>

namespace Sampler
{

class MessageThreadCaller
{
public:
    MessageThreadCaller();

    /// Runs `work` on the message thread and waits until it has finished. Returns false without running it if cancel()
    /// has been called or the message loop is ending.
    ///
    /// Don't call this on the message thread, or on several threads at the same time. `work` must not throw exceptions.
    [[nodiscard]] bool call(std::function<void()> work);

    /// Wakes the thread that waits in call(), so that the thread can end. From now on, no work runs. Message thread
    /// only, so that no work can be running at this moment.
    void cancel();

private:
    struct State;
    /// Shared with the message that call() posts, because the message may be delivered after this object has been
    /// destroyed.
    const std::shared_ptr<State> state;
};

} // namespace Sampler
