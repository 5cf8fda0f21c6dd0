// Where the engine's wheels stand until they are moved.

#pragma once

namespace Sampler
{

inline constexpr int pitchWheelAtRest = 8192;
inline constexpr int modWheelAtRest = 64;

} // namespace Sampler
