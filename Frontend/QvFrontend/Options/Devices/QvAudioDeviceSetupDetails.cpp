#include "QvFrontend/Options/Devices/QvAudioDeviceSetupDetails.h"

#include "QvBackend/Devices/QvDeviceOptionsModel.h"

namespace Sampler
{

juce::String getNoDeviceString()
{
    return "<< none >>";
}

void chooseDriver(const QvAudioDeviceSetupDetails& details, const juce::String& name)
{
    details.manager->setCurrentAudioDeviceType(name, true);
    details.options->driverChosen.notify();
}

juce::String chooseSetup(const QvAudioDeviceSetupDetails& details,
                         const juce::AudioDeviceManager::AudioDeviceSetup& chosen)
{
    auto& manager = *details.manager;
    auto before = manager.getAudioDeviceSetup();
    // Its name gets or loses a number when another card of that name comes or goes.
    if (auto* const device = manager.getCurrentAudioDevice())
    {
        const auto& driver = *manager.getCurrentDeviceTypeObject();
        before.outputDeviceName = driver.getDeviceNames(false)[driver.getIndexOfDevice(device, false)];
    }
    const auto error = manager.setAudioDeviceSetup(chosen, true);
    if (error.isNotEmpty())
    {
        // The manager has closed the device, and would ask it for the refused rate ever after.
        manager.setAudioDeviceSetup(before, false);
        return error;
    }
    details.options->deviceChosen.notify();
    return {};
}

} // namespace Sampler
