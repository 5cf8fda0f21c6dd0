/*
 * Runs performHttpRequest() against test::HttpServer objects and checks redirects, callbacks, the
 * size limit and the time limits. A server gives either a fixed answer or one that a lambda
 * computes from the request. The response shows what the caller gets, and the requests that a
 * server has recorded show what was really sent to it.
 */
#include "Backend/Net/HttpClient.h"

#include "support/Files.h"
#include "support/HttpServer.h"

#include <gtest/gtest.h>

using namespace Sampler;
using namespace std::chrono_literals;
using test::HttpServer;

TEST(HttpClient, FollowsFiveRedirectsAndNoMore)
{
    // The number in the path is the count of redirects still to come: "/5" leads over "/4" and so
    // on to "/0", which answers "end".
    const HttpServer server(
        [](const HttpServer::Request& request)
        {
            const int left = std::stoi(request.target.substr(1));
            return left == 0 ? HttpServer::answer(200, "end") : HttpServer::redirect("/" + std::to_string(left - 1));
        });
    EXPECT_EQ(performHttpRequest({server.url("/5")}).body, "end");

    // After five redirects, the request for "/6" has reached "/1". That is one redirect too many,
    // so the result keeps the status 302 of this last response.
    const auto tooMany = performHttpRequest({server.url("/6")});
    EXPECT_FALSE(tooMany.complete);
    EXPECT_EQ(tooMany.status, 302);
}

TEST(HttpClient, RedirectsSendFormDataOnlyToTheSameOriginOrToApprovedOrigins)
{
    const HttpServer other(HttpServer::answer(200, "other")), approved(HttpServer::answer(200, "approved"));
    // The first four characters of the path contain the status, and the rest is the target of the
    // redirect. "/307/own" redirects to "/own", where nothing is left after four characters, so
    // the answer is "own". A path with fewer than four characters would make substr(4) throw.
    const auto redirect = [&](const HttpServer::Request& request)
    {
        const auto from = request.target.substr(0, 4), to = request.target.substr(4);
        return to.empty() ? HttpServer::answer(200, "own")
                          : HttpServer::answer(std::stoi(from.substr(1)), "moved", "Location: " + to + "\r\n");
    };
    const HttpServer server(redirect);

    // Each case has the path, the server that must get the last request, the expected body, and
    // the method and body of that request. The last case shows that even an approved address gets
    // no form after a 302.
    const std::tuple<std::string, const HttpServer*, std::string, std::string> cases[] = {
        {"/307/own", &server, "own", "POST a=1"},
        {"/308" + approved.url(), &approved, "approved", "POST a=1"},
        {"/307" + other.url(), &other, "other", "GET "},
        {"/308" + other.url(), &other, "other", "GET "},
        {"/302" + approved.url(), &approved, "approved", "GET "},
    };
    for (const auto& [target, last, body, sent] : cases)
    {
        // The approved address has the path "/shop", but the redirects lead to other paths, so the
        // test fails if more than the origin is compared.
        const auto response = performHttpRequest(
            {.url = server.url(target), .form = FormFields{{"a", "1"}}, .approvedAddresses = {approved.url("/shop")}});
        EXPECT_EQ(response.body, body) << target;
        const auto request = last->requests().back();
        EXPECT_EQ(request.method + " " + request.body, sent) << target;
    }
}

TEST(HttpClient, NeverReadsLocalFiles)
{
    // The file exists and has content, so an empty body can't be explained by a missing file. It
    // is requested directly and through a redirect.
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
    // The comma operator discards the result of the assignment and makes the callbacks return
    // true, which lets the request continue. `announced` keeps the total of the last call.
    const auto response =
        performHttpRequest({.url = server.url(),
                            .receive = [&](std::string_view piece) { return received += piece, true; },
                            .progress = [&](auto, std::int64_t total) { return announced = total, true; }});
    EXPECT_TRUE(response.complete);
    EXPECT_EQ(response.body, "");
    EXPECT_EQ(received, body);
    EXPECT_EQ(announced, std::ssize(body));

    // An exception from a callback must reach the caller and not be turned into
    // `HttpResponse::error`.
    const auto fail = [](std::string_view) -> bool { throw std::length_error("disk full"); };
    EXPECT_THROW(performHttpRequest({.url = server.url(), .receive = fail}), std::length_error);
}

TEST(HttpClient, ResponsesAboveTheSizeLimitAreRejected)
{
    // The limit is inclusive: 1000 bytes fit into a limit of 1000, but not into 999.
    const HttpServer server(HttpServer::answer(200, std::string(1000, 'x')));
    EXPECT_TRUE(performHttpRequest({.url = server.url(), .sizeLimit = 1000}).complete);
    EXPECT_FALSE(performHttpRequest({.url = server.url(), .sizeLimit = 999}).complete);
}

TEST(HttpClient, DoesNotWaitForASilentServerForEver)
{
    const HttpServer silent(HttpServer::Response{.thenStall = true});
    // Each request can only end in one way: by its patience, by its time limit, or because its
    // progress callback returns false. The patience of an hour keeps the first way out of the
    // other two.
    const HttpRequest requests[]{{.url = silent.url(), .patience = 1s},
                                 {.url = silent.url(), .patience = 1h, .timeLimit = 1s},
                                 {.url = silent.url(), .patience = 1h, .progress = [](auto, auto) { return false; }}};
    for (const auto& request : requests)
    {
        const auto response = performHttpRequest(request);
        EXPECT_FALSE(response.complete);
        EXPECT_NE(response.error, "");
        // Only the third request has a progress callback. It is ended by the caller, which doesn't
        // count as a timeout.
        EXPECT_EQ(response.hasTimedOut, !request.progress);
    }
}
