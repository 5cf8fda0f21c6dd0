// Tells the user when the audio device has ended by itself, as JACK's do with their server, and takes it back.

#pragma once

#include <optional>

#include <juce_audio_devices/juce_audio_devices.h>

namespace Sampler
{

/// Message thread only. The manager outlives it.
class LostDevice : private juce::Timer
{
public:
    explicit LostDevice(juce::AudioDeviceManager& deviceManager) : manager(deviceManager) { startTimer(1000); }

    /// A timer calls it every second.
    void check();

private:
    using DeviceSetup = juce::AudioDeviceManager::AudioDeviceSetup;

    void timerCallback() override { check(); }
    void letGo();
    void takeBackIfThere();

    juce::AudioDeviceManager& manager;
    /// Only compared: a device that was never opened isn't lost.
    const juce::AudioIODevice* lastOpen = nullptr;
    /// What played, while it is away and the user has chosen nothing else.
    std::optional<DeviceSetup> lost;
};

} // namespace Sampler
