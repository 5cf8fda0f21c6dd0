// What the widgets of the device settings share.

#pragma once

#include <juce_audio_devices/juce_audio_devices.h>

namespace Sampler
{

/// Whose set-up is edited, and how many channels may be active. A side with a maximum of 0 isn't offered.
struct QvAudioDeviceSetupDetails
{
    juce::AudioDeviceManager* manager;
    int minInputChannels, maxInputChannels;
    int minOutputChannels, maxOutputChannels;
    bool useStereoPairs;
};

/// In a box of devices, the entry for none.
inline constexpr int noDeviceId = -1;
juce::String getNoDeviceString();

/// Makes it the user's choice. When the device refuses, returns why, and what played before plays on.
[[nodiscard]] juce::String chooseSetup(juce::AudioDeviceManager& manager,
                                       const juce::AudioDeviceManager::AudioDeviceSetup& chosen);

} // namespace Sampler
