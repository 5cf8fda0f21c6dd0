#include "QvFrontend/Commander/MessageThreadCaller.h"

#include <juce_events/juce_events.h>

#include <condition_variable>
#include <mutex>

namespace Sampler
{

struct MessageThreadCaller::State
{
    void set(bool State::*flag, bool value)
    {
        const std::lock_guard lock(mutex);
        this->*flag = value;
        changed.notify_one();
    }

    std::mutex mutex;
    std::condition_variable changed;
    bool isDone = false;
    /// Only the message thread changes this flag, so it can read the flag without locking the mutex.
    bool isCancelled = false;
};

MessageThreadCaller::MessageThreadCaller() : state(std::make_shared<State>()) {}

bool MessageThreadCaller::call(std::function<void()> work)
{
    const auto message = [shared = state, work = std::move(work)]
    {
        if (shared->isCancelled)
            return;
        work();
        shared->set(&State::isDone, true);
    };
    state->set(&State::isDone, false);
    if (!juce::MessageManager::callAsync(message))
        return false;

    std::unique_lock lock(state->mutex);
    state->changed.wait(lock, [this] { return state->isDone || state->isCancelled; });
    return state->isDone;
}

void MessageThreadCaller::cancel()
{
    state->set(&State::isCancelled, true);
}

} // namespace Sampler
