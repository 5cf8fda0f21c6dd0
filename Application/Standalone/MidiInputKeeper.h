// Keeps every MIDI input on that the user hasn't switched off, also one that is plugged in later or returns.

#pragma once

#include "QvBackend/Devices/MidiInputSwitch.h"

#include <set>

#include <juce_audio_devices/juce_audio_devices.h>

namespace Sampler
{

/// Message thread only. The manager outlives it, and has the switches, which the user turns elsewhere.
class MidiInputKeeper : private juce::Timer
{
public:
    using Names = std::set<std::string>;

    explicit MidiInputKeeper(juce::AudioDeviceManager& deviceManager) : manager(deviceManager) {}

    /// Again when the manager has closed its inputs.
    void start(const Names& namesSwitchedOff);
    /// Looks for inputs that have come or gone. A timer calls it from the start on.
    void look();
    /// Also those that are away. Of two inputs with one name, one that is on counts.
    const Names& getSwitchedOff();

    /// Tests put their own here: most machines have no sequencer.
    std::function<std::vector<MidiInputSwitch>(juce::AudioDeviceManager&)> listInputs = findMidiInputs;

private:
    struct Input
    {
        MidiInputSwitch device;
        bool wasEnabled;
    };

    void timerCallback() override { look(); }
    void noteSwitches();

    juce::AudioDeviceManager& manager;
    /// At the last look. One that was never on couldn't be opened, and nobody has switched it off.
    std::vector<Input> present;
    Names switchedOff;
};

} // namespace Sampler
