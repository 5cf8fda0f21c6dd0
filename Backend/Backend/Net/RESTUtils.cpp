#include "Backend/Net/RESTUtils.h"

#include "Backend/Strings/StringUtils.h"

namespace Sampler
{
namespace
{
constexpr auto SOURCE_FILE = "Sampler/Backend/Source/Backend/Net/RESTUtils";
constexpr auto ERROR_TITLE = "RESTCallError - The REST call failed.";
} // namespace

RESTCallInvalidJSONError::RESTCallInvalidJSONError(const std::string& errorFile, std::uint32_t errorLine)
    : RESTCallInvalidResponseError(errorFile, errorLine, ERROR_TITLE,
                                   "RESTCallInvalidJSONError - The response of the REST call contained invalid JSON.")
{
}

std::unique_ptr<JSONData> RESTUtils::callService(HttpRequest request)
{
    request.timeLimit = std::chrono::seconds(20);
    const auto answer = performHttpRequest(request);
    if (!answer.complete || answer.body.empty())
        throw RESTCallError(SOURCE_FILE, __LINE__, ERROR_TITLE, "Request failed.");
    if (StringUtils::startsWith(answer.body, "<!DOCTYPE html>", false))
        throw RESTCallInvalidResponseError(SOURCE_FILE, __LINE__, ERROR_TITLE,
                                           "Invalid response from server. The returned response was HTML.");

    auto document = std::make_unique<JSONData>(answer.body);
    if (!document->isValid())
        throw RESTCallInvalidJSONError(SOURCE_FILE, __LINE__);
    return document;
}

} // namespace Sampler
