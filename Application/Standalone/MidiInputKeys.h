// What each MIDI input holds down, so that no note or bend hangs when it is pulled out or switched off.

#pragma once

#include <functional>
#include <map>
#include <set>
#include <vector>

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

/// Any thread.
class MidiInputKeys
{
public:
    void follow(const juce::String& input, const juce::MidiMessage& message);
    /// Forgets the inputs that are no longer there. Returns what lets go of their keys, pedals and pitch wheels.
    std::vector<juce::MidiMessage> releaseMissing(const std::function<bool(const juce::String& input)>& isThere);

private:
    /// The first two bytes of what lets go of it.
    using Held = std::pair<int, int>;

    juce::CriticalSection lock;
    std::map<juce::String, std::set<Held>> heldByInput;
};

} // namespace Sampler
