// The default path of the log file. It begins with a variable, so pass it to StringUtils::expandEnvironmentVariables()
// before you open the file.

#pragma once

namespace Sampler::BackendConstants::Logging
{

inline constexpr auto DEFAULT_LOG_PATHNAME = "${HOME}/Library/Logs/VESKPlayer.log";

} // namespace Sampler::BackendConstants::Logging
