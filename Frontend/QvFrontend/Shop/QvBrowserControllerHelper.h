// Opens web addresses in the user's own web browser.

#pragma once

#include <string>

namespace Sampler::QvBrowserControllerHelper
{

/// Returns without waiting for the browser. Ignores the address if it doesn't begin with "http://" or "https://".
/// Errors aren't reported.
void openBrowserWithURL(const std::string& address);

} // namespace Sampler::QvBrowserControllerHelper
