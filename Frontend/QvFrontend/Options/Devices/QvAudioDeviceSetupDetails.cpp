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
    // Read the device's current name. If another device with the same name is connected or removed, the driver adds a
    // number to the name, or removes the number.
    if (auto* const device = manager.getCurrentAudioDevice())
    {
        const auto& driver = *manager.getCurrentDeviceTypeObject();
        before.outputDeviceName = driver.getDeviceNames(false)[driver.getIndexOfDevice(device, false)];
    }
    const auto error = manager.setAudioDeviceSetup(chosen, true);
    if (error.isNotEmpty())
    {
        // The manager has closed the device. Open it again with the previous settings. Otherwise, the manager would
        // always try to open it with the settings that the device has refused.
        manager.setAudioDeviceSetup(before, false);
        return error;
    }
    details.options->deviceChosen.notify();
    return {};
}

} // namespace Sampler
