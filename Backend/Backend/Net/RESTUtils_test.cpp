/*
 * Checks both directions of callService(): the requests recorded by the server show how a form is
 * encoded, and the returned document or the exception shows how a response is judged.
 */
#include "Backend/Net/RESTUtils.h"

#include "support/HttpServer.h"

#include <gmock/gmock.h>

using namespace Sampler;
using test::HttpServer;
using testing::HasSubstr;
using testing::StartsWith;
using testing::ThrowsMessage;

TEST(RESTUtils, PostsTheParametersAsAFormInTheOrderOfTheirKeys)
{
    const HttpServer server(HttpServer::answer(200, "{}"));
    EXPECT_TRUE(RESTUtils::callService({.url = server.url("/purchased"),
                                        .form = FormFields{{"b", "2 &=+\xC3\xA4"}, {"a", "1"}, {"c", ""}}})
                    ->isValid());
    // An empty form is still a form, so this must be a POST and not a GET.
    RESTUtils::callService({.url = server.url(), .form = FormFields()});

    const auto requests = server.requests();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0].target, "/purchased");
    EXPECT_THAT(requests[0].headers, HasSubstr("Content-Type: application/x-www-form-urlencoded"));
    // The map sorts its keys, so "a" comes before "b". A space becomes "%20" and not "+", both
    // UTF-8 bytes of the umlaut are escaped separately, and the empty field keeps its "=".
    EXPECT_EQ(requests[0].body, "a=1&b=2%20%26%3D%2B%C3%A4&c=");
    EXPECT_EQ(requests[1].method, "POST");
}

TEST(RESTUtils, AnErrorResponseThatContainsJSONIsReturnedAndNotThrown)
{
    const HttpServer server(HttpServer::answer(403, R"({"error": "unknown key"})"));
    EXPECT_EQ(RESTUtils::callService({.url = server.url()})->getValue<std::string>("error"), "unknown key");
}

TEST(RESTUtils, FailedRequestsHTMLAndInvalidJSONThrowDifferentExceptions)
{
    // The temporary server lives until the end of the full expression, so it still runs while
    // callService() waits for it.
    const auto calling = [](HttpServer::Response response)
    { return [=] { RESTUtils::callService({.url = HttpServer(response).url()}); }; };
    // Without its last byte, the body is still the valid JSON "{}", so only the check for
    // completeness can reject it.
    auto cutOff = HttpServer::answer(200, "{} ");
    cutOff.bytes.pop_back();

    // ThrowsMessage also accepts derived exceptions, so the start of the message is needed to tell
    // this failure from the others.
    const auto failed = ThrowsMessage<RESTCallError>(StartsWith("Request failed.\nRESTCallError - The REST call"));
    EXPECT_THAT([] { RESTUtils::callService({.url = HttpServer::unreachableUrl}); }, failed);
    EXPECT_THAT(calling(HttpServer::answer(200, "")), failed);
    EXPECT_THAT(calling(cutOff), failed);
    EXPECT_THAT(calling(HttpServer::answer(500, "<!doctype HTML><p>")),
                ThrowsMessage<RESTCallInvalidResponseError>(HasSubstr("was HTML")));
    EXPECT_THAT(calling(HttpServer::answer(200, "text")),
                ThrowsMessage<RESTCallInvalidJSONError>(StartsWith("RESTCallInvalidJSONError")));
}
