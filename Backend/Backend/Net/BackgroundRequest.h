// The way of the message thread to ask the network: it waits for nothing, and is called back.

#pragma once

#include "Backend/Model/MessageThread.h"

#include <functional>
#include <future>
#include <optional>
#include <thread>
#include <vector>

namespace Sampler
{

/// Message thread only. Its end gives the request up without waiting for the network, and calls nobody back.
class BackgroundRequest
{
public:
    using Callback = std::function<void()>;

    /// Runs `ask` on a thread of its own, and then `follow` on the message thread. That takes the answer as a future,
    /// which throws what `ask` has thrown. While a request is running nothing begins: its answer will do.
    template <typename Ask, typename Follow>
    void start(Ask ask, Follow follow)
    {
        using Answer = std::invoke_result_t<Ask, std::stop_token>;
        const auto task = std::make_shared<std::packaged_task<Answer(std::stop_token)>>(std::move(ask));
        run([task](const std::stop_token& stop) { (*task)(stop); },
            [task, follow = std::move(follow)] { follow(task->get_future()); });
    }

    bool isRunning() const { return running; }

    /// Calls back when the running request has been followed, in the order of the calls; at once if none is running.
    void afterwards(Callback callback);

private:
    void run(std::function<void(std::stop_token)> work, const Callback& follow);

    bool running = false;
    std::vector<Callback> waiting;
    std::optional<MessageThreadTask> following;
    std::jthread thread;
};

} // namespace Sampler
