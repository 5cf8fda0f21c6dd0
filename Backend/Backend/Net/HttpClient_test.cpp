#include "Backend/Net/HttpClient.h"

#include "support/Files.h"
#include "support/HttpServer.h"

#include <gtest/gtest.h>

using namespace Sampler;
using namespace std::chrono_literals;
using test::HttpServer;

TEST(HttpClient, FollowsFiveRedirectsAndNoMore)
{
    const HttpServer server(
        [](const HttpServer::Request& request)
        {
            const int left = std::stoi(request.target.substr(1));
            return left == 0 ? HttpServer::answer(200, "end") : HttpServer::redirect("/" + std::to_string(left - 1));
        });
    EXPECT_EQ(performHttpRequest({server.url("/5")}).body, "end");

    const auto tooMany = performHttpRequest({server.url("/6")});
    EXPECT_FALSE(tooMany.complete);
    EXPECT_EQ(tooMany.status, 302);
}

TEST(HttpClient, NeverReadsLocalFiles)
{
    const test::TempDir folder;
    test::writeFile(folder / "secret", "secret");
    const HttpServer server(HttpServer::redirect("file://" + folder / "secret"));
    for (const auto& url : {"file://" + folder / "secret", server.url()})
        EXPECT_EQ(performHttpRequest({url}).body, "") << url;
}

TEST(HttpClient, HandsTheBodyToItsReceiver)
{
    const std::string body(300'000, 'x');
    const HttpServer server(HttpServer::answer(200, body));
    std::string received;
    std::int64_t announced = 0;
    const auto response =
        performHttpRequest({.url = server.url(),
                            .receive = [&](std::string_view piece) { return received += piece, true; },
                            .progress = [&](auto, std::int64_t total) { return announced = total, true; }});
    EXPECT_TRUE(response.complete);
    EXPECT_EQ(response.body, "");
    EXPECT_EQ(received, body);
    EXPECT_EQ(announced, std::ssize(body));

    const auto fail = [](std::string_view) -> bool { throw std::length_error("disk full"); };
    EXPECT_THROW(performHttpRequest({.url = server.url(), .receive = fail}), std::length_error);
}

TEST(HttpClient, DoesNotWaitForASilentServerForEver)
{
    const HttpServer silent(HttpServer::Response{.thenStall = true});
    const HttpRequest requests[]{{.url = silent.url(), .patience = 1s},
                                 {.url = silent.url(), .patience = 1h, .timeLimit = 1s},
                                 {.url = silent.url(), .patience = 1h, .progress = [](auto, auto) { return false; }}};
    for (const auto& request : requests)
    {
        const auto response = performHttpRequest(request);
        EXPECT_FALSE(response.complete);
        EXPECT_NE(response.error, "");
    }
}
