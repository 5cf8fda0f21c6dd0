// Checks web addresses, so that the player can decide whether to trust them.

#pragma once

#include <string>
#include <string_view>

namespace Sampler
{

/// Returns true if the address begins with "http://" or "https://".
bool isWebAddress(std::string_view address);

/// Returns true if both addresses have the same scheme, host and port. Returns false for addresses in which a browser
/// might see a different host, because there is a user name, a backslash, an escape sequence or a space before the
/// path.
bool haveSameOrigin(std::string_view address, std::string_view other);

} // namespace Sampler
