// Switches on all MIDI inputs that the user hasn't switched off, even if they are connected later.

#pragma once

#include "QvBackend/Devices/MidiInputSwitch.h"
#include "Standalone/MidiPortCounter.h"

#include <set>

#include <juce_audio_devices/juce_audio_devices.h>

namespace Sampler
{

/// Message thread only. The AudioDeviceManager must outlive this object.
class MidiInputKeeper : private juce::Timer
{
public:
    using Names = std::set<std::string>;

    explicit MidiInputKeeper(juce::AudioDeviceManager& deviceManager);

    /// Opens all inputs except those with the given names. Call this again after the AudioDeviceManager has closed its
    /// inputs.
    void start(const Names& namesSwitchedOff);
    /// Opens inputs that were connected since the last call, unless the user has switched them off. Closes inputs that
    /// were disconnected. After start(), a timer calls this function regularly.
    void look();
    /// Returns the names of all inputs that the user has switched off, including inputs that aren't connected now. If
    /// several inputs have the same name, the name is only returned if all of them are switched off.
    const Names& getSwitchedOff();

    /// Returns all MIDI inputs of the computer. Tests replace this function, because most test machines have none.
    std::function<std::vector<MidiInputSwitch>(juce::AudioDeviceManager&)> listInputs;

private:
    struct Input
    {
        MidiInputSwitch device;
        bool wasEnabled;
    };

    void timerCallback() override { look(); }
    void updateSwitchedOff();

    juce::AudioDeviceManager& manager;
    MidiPortCounter portCounter;
    /// The inputs that look() found last time. If one of them was enabled then and is disabled now, the user has
    /// switched it off.
    std::vector<Input> present;
    Names switchedOff;
};

} // namespace Sampler
