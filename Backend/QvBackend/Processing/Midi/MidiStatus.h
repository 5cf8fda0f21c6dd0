// The first byte of a channel's message, to which the channel is added: 0 to 15.

#pragma once

namespace Sampler
{

inline constexpr int noteOffStatus = 0x80;
inline constexpr int noteOnStatus = 0x90;
inline constexpr int controllerStatus = 0xb0;
inline constexpr int pitchWheelStatus = 0xe0;

} // namespace Sampler
