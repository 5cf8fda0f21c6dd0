// The positions of the pitch wheel and the modulation wheel in the engine until somebody moves them.

#pragma once

namespace Sampler
{

inline constexpr int pitchWheelAtRest = 8192;
inline constexpr int modWheelAtRest = 64;

} // namespace Sampler
