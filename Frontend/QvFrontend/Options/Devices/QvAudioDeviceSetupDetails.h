// Data and functions that all widgets of the audio device settings use.

#pragma once

#include <juce_audio_devices/juce_audio_devices.h>

namespace Sampler
{

class QvDeviceOptionsModel;

/// Contains the device manager whose settings the user changes, and how many input and output channels may be active.
/// If `maxInputChannels` is 0, the widgets for inputs are hidden. The same applies to outputs.
struct QvAudioDeviceSetupDetails
{
    juce::AudioDeviceManager* manager;
    int minInputChannels, maxInputChannels;
    int minOutputChannels, maxOutputChannels;
    bool useStereoPairs;
    /// Saves the user's choices.
    QvDeviceOptionsModel* options;
};

/// In lists of devices, this is the ID of the entry that means "no device".
inline constexpr int noDeviceId = -1;
juce::String getNoDeviceString();

/// Switches to another driver, and saves it as the user's choice. Opens the device that was last used with this driver,
/// or the default device.
void chooseDriver(const QvAudioDeviceSetupDetails& details, const juce::String& name);

/// Opens a device with these settings, and saves them as the user's choice. If the device refuses them, returns its
/// error message, and the previous device keeps playing.
[[nodiscard]] juce::String chooseSetup(const QvAudioDeviceSetupDetails& details,
                                       const juce::AudioDeviceManager::AudioDeviceSetup& chosen);

} // namespace Sampler
