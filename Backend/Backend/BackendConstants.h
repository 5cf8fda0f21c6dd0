// Constants of the general part of the backend. To replace "${HOME}", use StringUtils::expandEnvironmentVariables().

#pragma once

namespace Sampler::BackendConstants::Logging
{

inline constexpr auto DEFAULT_LOG_PATHNAME = "${HOME}/Library/Logs/VESKPlayer.log";

} // namespace Sampler::BackendConstants::Logging
