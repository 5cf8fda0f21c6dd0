// Finds the MIDI inputs of the computer. Each one can be enabled and disabled.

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
    /// Not unique: several inputs can have the same name.
    std::string name;
    std::function<bool()> isEnabled;
    /// Does nothing if the input can't be opened.
    std::function<void(bool)> setEnabled;
    /// Distinguishes inputs with the same name. If an input is disconnected and connected again, its identifier may be
    /// different.
    std::string identifier = {};
};

/// Returns the inputs that are connected now. Returns an empty list if the system doesn't support MIDI. `manager` must
/// outlive the returned objects.
std::vector<MidiInputSwitch> findMidiInputs(juce::AudioDeviceManager& manager);

} // namespace Sampler
