// The player with its own audio and MIDI devices.

#pragma once

#include "QvSamplerAudioProcessor.h"
#include "Standalone/DeviceCallback.h"
#include "Standalone/LostDevice.h"

namespace Sampler
{

/// Message thread only. It remembers the choice of devices from one run to the next.
class StandalonePlayer : private juce::ChangeListener
{
public:
    StandalonePlayer();
    ~StandalonePlayer() override;

    /// Those of the last run; at the first, the default output and every MIDI input. Without a usable device the player
    /// is silent.
    void openDevices();

    QvSamplerAudioProcessor& getProcessor() { return *processor; }
    juce::AudioDeviceManager& getDeviceManager() { return deviceManager; }
    DeviceCallback& getDeviceCallback() { return callback; }
    LostDevice& getLostDevice() { return lostDevice; }

private:
    void changeListenerCallback(juce::ChangeBroadcaster*) override;

    const std::unique_ptr<QvSamplerAudioProcessor> processor;
    DeviceCallback callback{*processor};
    juce::AudioDeviceManager deviceManager;
    LostDevice lostDevice{deviceManager};
};

} // namespace Sampler
