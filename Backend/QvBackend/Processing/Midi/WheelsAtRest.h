// The positions of the wheels until the user moves them. The modulation wheel usually controls the dynamics. It starts
// in the middle, because notes would be very soft at 0.

#pragma once

namespace Sampler
{

inline constexpr int pitchWheelAtRest = 8192;
inline constexpr int modWheelAtRest = 64;

} // namespace Sampler
