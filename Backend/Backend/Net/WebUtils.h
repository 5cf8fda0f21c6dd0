#pragma once

#include <stop_token>
#include <string>

namespace Sampler::WebUtils
{

/// Returns true if the server responds to a GET request within five seconds, and the status is 200. Thread-safe.
bool webResourceIsAvailable(const std::string& address, std::stop_token stop = {}) noexcept;

} // namespace Sampler::WebUtils
