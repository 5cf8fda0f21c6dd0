// The default path of the log file. Before you open it, replace "${HOME}" with
// StringUtils::expandEnvironmentVariables().

#pragma once

namespace Sampler::BackendConstants::Logging
{

inline constexpr auto DEFAULT_LOG_PATHNAME = "${HOME}/Library/Logs/VESKPlayer.log";

} // namespace Sampler::BackendConstants::Logging
