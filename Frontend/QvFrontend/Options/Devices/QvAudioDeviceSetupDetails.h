// What the widgets of the device settings share.

#pragma once

#include <juce_audio_devices/juce_audio_devices.h>

namespace Sampler
{

class QvDeviceOptionsModel;

/// Whose set-up is edited, and how many channels may be active. A side with a maximum of 0 isn't offered.
struct QvAudioDeviceSetupDetails
{
    juce::AudioDeviceManager* manager;
    int minInputChannels, maxInputChannels;
    int minOutputChannels, maxOutputChannels;
    bool useStereoPairs;
    /// Hears of each choice.
    QvDeviceOptionsModel* options;
};

/// In a box of devices, the entry for none.
inline constexpr int noDeviceId = -1;
juce::String getNoDeviceString();

/// Makes it the user's choice, with the device that it had last, or else its default one.
void chooseDriver(const QvAudioDeviceSetupDetails& details, const juce::String& name);

/// Makes it the user's choice. When the device refuses, returns why, and what played before plays on.
[[nodiscard]] juce::String chooseSetup(const QvAudioDeviceSetupDetails& details,
                                       const juce::AudioDeviceManager::AudioDeviceSetup& chosen);

} // namespace Sampler
