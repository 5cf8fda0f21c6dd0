#include "QvFrontend/Options/Devices/QvAudioDeviceSetupDetails.h"

namespace Sampler
{

juce::String getNoDeviceString()
{
    return "<< none >>";
}

juce::String chooseSetup(juce::AudioDeviceManager& manager, const juce::AudioDeviceManager::AudioDeviceSetup& chosen)
{
    auto before = manager.getAudioDeviceSetup();
    const auto error = manager.setAudioDeviceSetup(chosen, true);
    if (error.isNotEmpty())
    {
        // The manager has closed the device, and would ask it for the refused rate or number of channels ever after.
        before.useDefaultInputChannels = before.useDefaultOutputChannels = false;
        manager.setAudioDeviceSetup(before, false);
    }
    return error;
}

} // namespace Sampler
