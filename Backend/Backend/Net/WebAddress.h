// What the player must know of an address before it trusts it.

#pragma once

#include <string>
#include <string_view>

namespace Sampler
{

/// Whether it begins with "http://" or "https://".
bool isWebAddress(std::string_view address);

/// Whether two web addresses agree in scheme, host and port. Never where the web engine might read another host than
/// this function does: with a user name, a backslash, an escape or a blank before the path.
bool haveSameOrigin(std::string_view address, std::string_view other);

} // namespace Sampler
