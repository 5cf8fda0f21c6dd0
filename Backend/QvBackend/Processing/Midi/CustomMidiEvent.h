// The player's own system-exclusive MIDI messages, which consist of F0, a type, a value and F7. The player's window
// uses them to send commands to the audio thread.

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Sampler
{

/// The type and the value of one of the player's own system-exclusive MIDI messages. Doesn't contain the bytes F0 and
/// F7, which mark the beginning and the end of the message.
class CustomMidiEvent
{
public:
    explicit CustomMidiEvent(const std::uint8_t* data) : bytes{data[0], data[1]} {}

    static CustomMidiEvent createSyncToHostEvent(bool on) { return {syncToHost, on}; }
    static CustomMidiEvent createLearnCCEvent(bool on) { return {learnCC, on}; }

    static bool canParse(const std::uint8_t* data, std::size_t size)
    {
        return size == getSize() && (data[0] == syncToHost || data[0] == learnCC);
    }

    const std::uint8_t* getData() const { return bytes.data(); }
    static constexpr std::size_t getSize() { return 2; }
    std::uint8_t getEventType() const { return bytes[0]; }

    bool isSyncToHost() const { return getEventType() == syncToHost; }
    bool getSyncToHostValue() const { return bytes[1] != 0; }
    bool isLearnCC() const { return getEventType() == learnCC; }
    bool getLearnCCValue() const { return bytes[1] != 0; }

private:
    static constexpr std::uint8_t syncToHost = 0;
    static constexpr std::uint8_t learnCC = 1;

    CustomMidiEvent(std::uint8_t type, bool on) : bytes{type, on} {}

    std::array<std::uint8_t, 2> bytes;
};

} // namespace Sampler
