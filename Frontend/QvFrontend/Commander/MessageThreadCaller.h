// Lets one thread have its work done on the message thread, and wait for it.

#pragma once

#include <functional>
#include <memory>

namespace Sampler
{

class MessageThreadCaller
{
public:
    MessageThreadCaller();

    /// Not for the message thread, and one call at a time. False, and the work never runs, once the caller is
    /// cancelled or the message loop is ending. The work must not throw.
    [[nodiscard]] bool call(std::function<void()> work);

    /// Message thread, so that no work is under way. Wakes the thread that waits, which can then be joined.
    void cancel();

private:
    struct State;
    /// Shared with the posted message, which may be delivered after the caller has ended.
    const std::shared_ptr<State> state;
};

} // namespace Sampler
