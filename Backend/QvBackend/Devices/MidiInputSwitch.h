// The machine's MIDI inputs, for those who list them and switch them on and off.

#pragma once

#include <functional>
#include <string>
#include <vector>

namespace juce
{
class AudioDeviceManager;
}

namespace Sampler
{

struct MidiInputSwitch
{
    /// Two inputs may have the same.
    std::string name;
    std::function<bool()> isEnabled;
    /// Has no effect when the input can't be opened.
    std::function<void(bool)> setEnabled;
    /// Tells inputs of one name apart while they are there. One that returns may have another.
    std::string identifier = {};
};

/// Asks the system anew, if it has a sequencer. The manager outlives the switches.
std::vector<MidiInputSwitch> findMidiInputs(juce::AudioDeviceManager& manager);

} // namespace Sampler
