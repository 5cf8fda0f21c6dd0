// The first bytes of MIDI messages on channel 1. For other channels, add the channel number minus 1.

#pragma once

namespace Sampler
{

inline constexpr int noteOffStatus = 0x80;
inline constexpr int noteOnStatus = 0x90;
inline constexpr int controllerStatus = 0xb0;
inline constexpr int pitchWheelStatus = 0xe0;

} // namespace Sampler
