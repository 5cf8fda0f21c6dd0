#include "Standalone/LostDevice.h"

#include "Backend/Console/Reporting.h"

namespace Sampler
{

void LostDevice::check()
{
    auto* const device = manager.getCurrentAudioDevice();
    if (device == nullptr)
    {
        if (lost)
            takeBackIfThere();
        return;
    }

    lost.reset();
    if (device->isOpen())
        lastOpen = device;
    else if (device == lastOpen)
        letGo();
}

void LostDevice::letGo()
{
    const auto name = manager.getCurrentAudioDevice()->getName().toStdString();
    lost = manager.getAudioDeviceSetup();
    lastOpen = nullptr;
    manager.closeAudioDevice();
    manager.getCurrentDeviceTypeObject()->scanForDevices();
    manager.sendChangeMessage();
    report(ConsoleMessageSeverity::ERROR, "Audio Device", "The audio device has stopped.",
           "The player is silent until \"" + name + "\" returns or you choose another device in the options.");
}

void LostDevice::takeBackIfThere()
{
    // The user's choice of none, or of another driver, changes the names.
    if (manager.getAudioDeviceSetup().outputDeviceName != lost->outputDeviceName)
        return lost.reset();

    auto* const type = manager.getCurrentDeviceTypeObject();
    type->scanForDevices();
    if (!type->getDeviceNames(false).contains(lost->outputDeviceName))
        return;
    // As it ended, its channels may have been taken away one by one.
    if (lost->outputChannels.isZero())
        lost->useDefaultOutputChannels = true;
    const auto failure = manager.setAudioDeviceSetup(*lost, false);
    manager.sendChangeMessage();
    if (failure.isNotEmpty())
        report(ConsoleMessageSeverity::ERROR, "Audio Device", "Cannot open the audio device.", failure.toStdString());
}

} // namespace Sampler
