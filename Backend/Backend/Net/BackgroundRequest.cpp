#include "Backend/Net/BackgroundRequest.h"

#include "Backend/Model/AsyncTriggering.h"

namespace Sampler
{

void BackgroundRequest::run(std::function<void(std::stop_token)> work, const Callback& follow)
{
    if (running)
        return;

    const auto onAnswer = [this, follow]
    {
        running = false;
        const auto callbacks = std::exchange(waiting, {});
        follow();
        for (const auto& callback : callbacks)
            callback();
    };
    // First wait until the previous thread has ended, because it may still be using `following`.
    thread = {};
    following.emplace(onAnswer);
    thread = std::jthread(
        [this, work = std::move(work)](const std::stop_token& stop)
        {
            const ScopedAsyncTriggering asyncTriggering;
            work(stop);
            following->request();
        });
    running = true;
}

void BackgroundRequest::afterwards(Callback callback)
{
    if (running)
        waiting.push_back(std::move(callback));
    else
        callback();
}

} // namespace Sampler
