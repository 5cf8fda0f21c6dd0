// Remembers which keys, pedals and pitch wheels are held on each MIDI input. If the input is disconnected or switched
// off, they can be released, so that no note hangs.

#pragma once

#include <functional>
#include <map>
#include <set>
#include <vector>

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

/// Thread-safe.
class MidiInputKeys
{
public:
    void follow(const juce::String& input, const juce::MidiMessage& message);
    /// Forgets all inputs for which `isThere` returns false. Returns the MIDI messages that release their keys, pedals
    /// and pitch wheels.
    std::vector<juce::MidiMessage> releaseMissing(const std::function<bool(const juce::String& input)>& isThere);

private:
    /// The first two bytes of the message that releases this key, pedal or pitch wheel.
    using Held = std::pair<int, int>;

    juce::CriticalSection lock;
    std::map<juce::String, std::set<Held>> heldByInput;
};

} // namespace Sampler
