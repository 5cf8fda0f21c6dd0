// The player with its own audio and MIDI devices.

#pragma once

#include "Backend/Model/Subscription.h"
#include "QvSamplerAudioProcessor.h"
#include "Standalone/DeviceCallback.h"
#include "Standalone/LostDevice.h"
#include "Standalone/MidiInputKeeper.h"

namespace Sampler
{

/// Message thread only. It remembers the choice of devices from one run to the next.
class StandalonePlayer : private juce::ChangeListener
{
public:
    StandalonePlayer();
    ~StandalonePlayer() override;

    /// The output of the last run, or else the default one, and every MIDI input that hasn't been switched off. Without
    /// a usable device the player is silent.
    void openDevices();

    QvSamplerAudioProcessor& getProcessor() { return *processor; }
    juce::AudioDeviceManager& getDeviceManager() { return deviceManager; }
    DeviceCallback& getDeviceCallback() { return callback; }
    LostDevice& getLostDevice() { return lostDevice; }
    MidiInputKeeper& getMidiInputKeeper() { return midiInputKeeper; }

private:
    void openOrReport(const MidiInputKeeper::Names& switchedOffInputs);
    /// Returns why nothing plays, if so.
    juce::String openChosenDevice(const MidiInputKeeper::Names& switchedOffInputs);
    void onDriverChosen();
    void onDeviceChosen();
    void storeChosenDevice(const juce::XmlElement& choice);
    void changeListenerCallback(juce::ChangeBroadcaster*) override;

    const std::unique_ptr<QvSamplerAudioProcessor> processor;
    DeviceCallback callback{*processor};
    juce::AudioDeviceManager deviceManager;
    MidiInputKeeper midiInputKeeper{deviceManager};
    /// As the manager writes it down, but without MIDI inputs. It has no attributes until the user has chosen one.
    juce::XmlElement chosenDevice{"DEVICESETUP"};
    LostDevice lostDevice{deviceManager, callback, chosenDevice,
                          [this] { return openChosenDevice(midiInputKeeper.getSwitchedOff()); }};
    /// As read or stored.
    MidiInputKeeper::Names lastSwitchedOff;
    Subscription driverChoices, deviceChoices;
};

} // namespace Sampler
