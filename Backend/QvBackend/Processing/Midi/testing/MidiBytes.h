// For tests: converts between MIDI buffers and plain values, which are easy to write and compare.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <cstdint>
#include <utility>
#include <vector>

namespace test
{

/// The position of an event, and its bytes.
using MidiEvent = std::pair<int, std::vector<int>>;
using MidiEvents = std::vector<MidiEvent>;

inline MidiEvents eventsOf(const juce::MidiBuffer& midi)
{
    MidiEvents events;
    for (const auto event : midi)
        events.push_back({event.samplePosition, {event.data, event.data + event.numBytes}});
    return events;
}

inline juce::MidiBuffer bufferOf(const MidiEvents& events)
{
    juce::MidiBuffer midi;
    for (const auto& [position, values] : events)
    {
        const std::vector<std::uint8_t> bytes(values.begin(), values.end());
        midi.addEvent(bytes.data(), static_cast<int>(bytes.size()), position);
    }
    return midi;
}

} // namespace test
