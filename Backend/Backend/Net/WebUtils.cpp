/*
 * Checks an address by sending a GET request and looking only at the status of the final response.
 */
#include "Backend/Net/WebUtils.h"

#include "Backend/Net/HttpClient.h"

namespace Sampler::WebUtils
{

bool webResourceIsAvailable(const std::string& address, std::stop_token stop) noexcept
{
    try
    {
        // Ends the request at the first piece of the body. The response is then incomplete, so
        // `complete` can't be used below.
        const auto stopAtTheBody = [](std::string_view) { return false; };
        const auto answer = performHttpRequest(
            {.url = address, .timeLimit = std::chrono::seconds(5), .stop = std::move(stop), .receive = stopAtTheBody});
        return answer.status == 200;
    }
    catch (const std::exception&)
    {
        return false;
    }
}

} // namespace Sampler::WebUtils
