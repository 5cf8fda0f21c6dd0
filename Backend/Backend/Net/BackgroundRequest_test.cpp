#include "Backend/Net/BackgroundRequest.h"

#include "Backend/Net/HttpClient.h"

#include "support/HttpServer.h"
#include "support/Wait.h"

#include <gmock/gmock.h>

using namespace Sampler;
using testing::ElementsAre;

namespace
{

bool workUntil(const std::function<bool()>& condition)
{
    return test::waitUntil([&] { return runQueuedMessageThreadWork(), condition(); });
}

} // namespace

TEST(BackgroundRequest, CallbacksPassedToAfterwardsRunInOrderAfterTheFollowFunction)
{
    std::vector<std::string> calls;
    const auto note = [&](const char* text) { return [&, text] { calls.push_back(text); }; };
    const auto own = std::this_thread::get_id();
    const auto ask = [&](const std::stop_token&)
    { return std::this_thread::get_id() != own ? "answer" : "own thread"; };

    BackgroundRequest request;
    request.afterwards(note("idle"));
    for (int round = 0; round < 2; ++round)
    {
        request.start(ask, [&](auto answer) { calls.push_back(answer.get()); });
        request.afterwards(note("first"));
        request.start(ask, [&](auto) { calls.push_back("joined"); });
        request.afterwards(note("second"));
        EXPECT_TRUE(workUntil([&] { return !request.isRunning(); }));
    }
    EXPECT_THAT(calls, ElementsAre("idle", "answer", "first", "second", "answer", "first", "second"));
}

TEST(BackgroundRequest, TheFollowFunctionReceivesTheExceptionAndMayStartTheNextRequest)
{
    BackgroundRequest request;
    std::string answer;
    const auto tryAgain = [&](std::future<void> failure)
    {
        EXPECT_THROW(failure.get(), std::runtime_error);
        request.start([](auto) { return std::string("second"); }, [&](auto second) { answer = second.get(); });
    };
    request.start([](auto) { throw std::runtime_error("failed"); }, tryAgain);
    EXPECT_TRUE(workUntil([&] { return !answer.empty(); }));
}

TEST(BackgroundRequest, TheDestructorDoesNotWaitForTheServerOrRunCallbacks)
{
    const test::HttpServer silent(test::HttpServer::Response{.thenStall = true});
    const auto ask = [&](const std::stop_token& stop)
    { return performHttpRequest({.url = silent.url(), .patience = std::chrono::hours(1), .stop = stop}); };
    {
        BackgroundRequest request;
        request.start(ask, [](auto) { ADD_FAILURE(); });
        request.afterwards([] { ADD_FAILURE(); });
        EXPECT_TRUE(test::waitUntil([&] { return !silent.requests().empty(); }));
    }
    runQueuedMessageThreadWork();
}
