/*
 * Turns the response of a web service into a JSON document or an exception. callService() checks
 * in stages whether the response is complete, whether it is a web page and whether it is valid
 * JSON.
 */
#include "Backend/Net/RESTUtils.h"

#include "Backend/Strings/StringUtils.h"

namespace Sampler
{
namespace
{
constexpr auto ERROR_TITLE = "RESTCallError - The REST call failed.";
} // namespace

RESTCallInvalidJSONError::RESTCallInvalidJSONError(std::source_location errorPlace)
    : RESTCallInvalidResponseError(ERROR_TITLE,
                                   "RESTCallInvalidJSONError - The response of the REST call contained invalid JSON.",
                                   false, errorPlace)
{
}

std::unique_ptr<JSONData> RESTUtils::callService(HttpRequest request)
{
    // Replaces any limit that the caller has set, but only in this function's own copy of the
    // request.
    request.timeLimit = std::chrono::seconds(20);
    const auto answer = performHttpRequest(request);
    if (!answer.complete || answer.body.empty())
        throw RESTCallError(ERROR_TITLE, "Request failed.");
    // Must come before the JSON check, which would otherwise report a web page as invalid JSON.
    // Upper and lower case are treated alike.
    if (StringUtils::startsWith(answer.body, "<!DOCTYPE html>", false))
        throw RESTCallInvalidResponseError(ERROR_TITLE,
                                           "Invalid response from server. The returned response was HTML.");

    auto document = std::make_unique<JSONData>(answer.body);
    if (!document->isValid())
        throw RESTCallInvalidJSONError();
    return document;
}

} // namespace Sampler
