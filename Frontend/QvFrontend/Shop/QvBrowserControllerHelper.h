// The way out of the player, to the user's own web browser.

#pragma once

#include <string>

namespace Sampler::QvBrowserControllerHelper
{

/// Returns at once. Anything but an HTTP or HTTPS address is ignored, and so is a failure.
void openBrowserWithURL(const std::string& address);

} // namespace Sampler::QvBrowserControllerHelper
