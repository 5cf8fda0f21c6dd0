#include "Backend/Net/WebUtils.h"

#include "Backend/Net/HttpClient.h"

namespace Sampler::WebUtils
{

bool webResourceIsAvailable(const std::string& address) noexcept
{
    try
    {
        const auto stopAtTheBody = [](std::string_view) { return false; };
        return performHttpRequest({.url = address, .timeLimit = std::chrono::seconds(5), .receive = stopAtTheBody})
                   .status == 200;
    }
    catch (const std::exception&)
    {
        return false;
    }
}

} // namespace Sampler::WebUtils
