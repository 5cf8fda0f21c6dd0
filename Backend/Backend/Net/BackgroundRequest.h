// Lets the message thread send a request over the network without waiting for the response.

#pragma once

#include "Backend/Model/MessageThread.h"

#include <functional>
#include <future>
#include <optional>
#include <thread>
#include <vector>

namespace Sampler
{

/// Message thread only. The destructor stops a running request and doesn't call its callbacks. It waits until the
/// function that was passed to start() as `ask` has returned. So this function has to watch its stop token.
class BackgroundRequest
{
public:
    using Callback = std::function<void()>;

    /// Runs `ask` on a separate thread, and then `follow` on the message thread. `follow` gets the result of `ask` as a
    /// future. If `ask` has thrown an exception, the future throws it.
    ///
    /// Does nothing if a request is already running. To be notified of its end, call afterwards().
    template <typename Ask, typename Follow>
    void start(Ask ask, Follow follow)
    {
        using Answer = std::invoke_result_t<Ask, std::stop_token>;
        const auto task = std::make_shared<std::packaged_task<Answer(std::stop_token)>>(std::move(ask));
        run([task](const std::stop_token& stop) { (*task)(stop); },
            [task, follow = std::move(follow)] { follow(task->get_future()); });
    }

    bool isRunning() const { return running; }

    /// Calls the callback when the running request has ended and its `follow` function has run. If no request is
    /// running, calls it at once.
    void afterwards(Callback callback);

private:
    void run(std::function<void(std::stop_token)> work, const Callback& follow);

    bool running = false;
    std::vector<Callback> waiting;
    std::optional<MessageThreadTask> following;
    std::jthread thread;
};

} // namespace Sampler
