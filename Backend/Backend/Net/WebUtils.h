// The online check.

#pragma once

#include <stop_token>
#include <string>

namespace Sampler::WebUtils
{

/// Whether a GET is answered with the status 200 within five seconds. Any thread.
bool webResourceIsAvailable(const std::string& address, std::stop_token stop = {}) noexcept;

} // namespace Sampler::WebUtils
