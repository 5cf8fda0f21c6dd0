// The initial positions of the pitch wheel and the modulation wheel. They apply until somebody moves the wheels.

#pragma once

namespace Sampler
{

inline constexpr int pitchWheelAtRest = 8192;
inline constexpr int modWheelAtRest = 64;

} // namespace Sampler
