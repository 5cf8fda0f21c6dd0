#include "Backend/Net/WebAddress.h"

#include "Backend/Strings/StringUtils.h"

#include <boost/algorithm/string/case_conv.hpp>

namespace Sampler
{
namespace
{

/// Returns the scheme, the host and the port in lower case. Leaves out the port if it is the default one. Returns an
/// empty string if the host contains unusual characters, because a browser might interpret them differently and open
/// another host.
std::string getOrigin(std::string_view address)
{
    if (!isWebAddress(address))
        return {};

    const auto hostStart = address.find("//") + 2;
    std::string origin(address.substr(0, address.find_first_of("/?#", hostStart)));
    boost::to_lower(origin, std::locale::classic());
    if (origin.size() == hostStart ||
        origin.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789.-_:[]", hostStart) != std::string::npos)
        return {};

    const std::string_view usualPort = origin.starts_with("https") ? ":443" : ":80";
    if (origin.ends_with(usualPort))
        origin.resize(origin.size() - usualPort.size());
    return origin;
}

} // namespace

bool isWebAddress(std::string_view address)
{
    return StringUtils::startsWith(address, "http://", false) || StringUtils::startsWith(address, "https://", false);
}

bool haveSameOrigin(std::string_view address, std::string_view other)
{
    const auto origin = getOrigin(address);
    return !origin.empty() && origin == getOrigin(other);
}

} // namespace Sampler
