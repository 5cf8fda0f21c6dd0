// Fixed values of the generic backend. Users expand "${HOME}" at the moment of use.

#pragma once

namespace Sampler::BackendConstants::Logging
{

inline constexpr auto DEFAULT_LOG_PATHNAME = "${HOME}/Library/Logs/VESKPlayer.log";

} // namespace Sampler::BackendConstants::Logging
