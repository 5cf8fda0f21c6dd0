// One MIDI channel message at its place in a block.

#pragma once

#include <cstdint>

namespace Sampler
{

struct ChannelEvent
{
    static constexpr int numberOfChannels = 16;

    /// The upper half of the status byte.
    enum Type : std::uint8_t
    {
        noteOff = 0x8,
        noteOn,
        keyPressure,
        controller,
        programChange,
        channelPressure,
        pitchBend
    };

    Type type;
    /// 1 to 16.
    std::uint8_t channel;
    /// 0 to 127.
    std::uint8_t data1, data2;
    std::uint16_t sampleOffset;
};

/// The controllers that mean something to an instrument itself.
namespace InstrumentController
{
inline constexpr int modWheel = 1;
inline constexpr int volume = 7;
inline constexpr int polyMap = 20;
/// The engine makes these two of the notes it plays, so a poly map that follows one must not be sent it.
inline constexpr int polyMapInterval = 21, polyMapSpeed = 22;
inline constexpr int articulationSwitch = 70;
} // namespace InstrumentController

} // namespace Sampler
