// The initial positions of the pitch wheel and the modulation wheel.

#pragma once

namespace Sampler
{

inline constexpr int pitchWheelAtRest = 8192;
inline constexpr int modWheelAtRest = 64;

} // namespace Sampler
