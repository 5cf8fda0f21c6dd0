#include "Standalone/LostDevice.h"

#include "Backend/Console/ConsoleModel.h"
#include "Backend/Console/Reporting.h"

#include <unistd.h>

namespace Sampler
{
namespace
{

constexpr auto reportTitle = "Audio Device";

} // namespace

void LostDevice::check()
{
    if (lost && manager.getCurrentAudioDevice() == nullptr && isThere() && openDevice().isEmpty())
        lost.reset();

    if (auto* const device = manager.getCurrentAudioDevice())
    {
        lost.reset();
        if (hasEnded(*device))
            letGo(*device);
    }
}

bool LostDevice::hasEnded(juce::AudioIODevice& device)
{
    const auto frames = callback.takeAskedFrames();
    if (frames > 0 || device.isOpen())
        lastOpen = &device;
    if (!device.isOpen())
        return &device == lastOpen;

    const bool hasChannels = !manager.getAudioDeviceSetup().outputChannels.isZero();
    if (device.getTypeName() == "ALSA")
        return hasChannels && isStuck(device, frames);
    // JACK tells its end. Without channels it asks for nothing: its user has disconnected them, or the device has gone
    // while the server stays.
    endReport();
    return !hasChannels && !isListed(device.getName());
}

/// ALSA's devices stay open when their server or card has gone. They ask for no more blocks, or for all they can get.
bool LostDevice::isStuck(juce::AudioIODevice& device, std::int64_t frames)
{
    constexpr int longestSilence = 3;
    const double now = juce::Time::getMillisecondCounterHiRes() / 1000;
    const double seconds = now - std::exchange(lastCheckTime, now);
    const double playable = seconds * device.getCurrentSampleRate() + device.getOutputLatencyInSamples() +
                            device.getCurrentBufferSizeSamples();

    checksWithBlocks = frames > 0 ? std::max(checksWithBlocks, 0) + 1 : std::min(checksWithBlocks, 0) - 1;
    if (checksWithBlocks >= longestSilence)
        endReport();
    return checksWithBlocks <= -longestSilence || static_cast<double>(frames) > 2 * playable;
}

void LostDevice::letGo(juce::AudioIODevice& device)
{
    lost = device.getName();
    lastOpen = nullptr;
    checksWithBlocks = 0;
    manager.closeAudioDevice();
    manager.sendChangeMessage();
    if (!std::exchange(isReported, true))
        report(ConsoleMessageSeverity::ERROR, reportTitle, "The audio device has stopped.",
               "The player is silent until \"" + lost->toStdString() +
                   "\" returns or you choose another device in the options.");
}

/// The user needn't close a dialog that is no longer true. A newer message stays.
void LostDevice::endReport()
{
    if (!std::exchange(isReported, false))
        return;
    auto& console = getConsoleModelInstance();
    const auto isNewest = [&]
    {
        const std::lock_guard lock(console);
        const auto* message = console.getDialogMessage();
        return message != nullptr && message->title == reportTitle;
    };
    if (isNewest())
        console.dialogMessageDismissed.set(true);
}

void LostDevice::reportMissing(const juce::String& failure)
{
    lost.emplace();
    isReported = true;
    // The second is what ALSA says of a device that can't be opened at all.
    if (failure.isNotEmpty() && failure != "no channels")
        return report(ConsoleMessageSeverity::ERROR, reportTitle, "Cannot open the audio device.",
                      failure.toStdString());
    report(ConsoleMessageSeverity::ERROR, reportTitle, "No sound server answers.",
           geteuid() == 0
               ? "The player runs as root, and a desktop's sound server answers only its own user. Start the "
                 "player as yourself, without sudo."
               : "Start PipeWire or PulseAudio, and the player sounds by itself. Or choose another device in "
                 "the options.");
}

bool LostDevice::isListed(const juce::String& name) const
{
    auto& type = *manager.getCurrentDeviceTypeObject();
    type.scanForDevices();
    return type.getDeviceNames(false).contains(name);
}

bool LostDevice::isThere() const
{
    auto& type = *manager.getCurrentDeviceTypeObject();
    const auto name = lost->isEmpty() ? type.getDeviceNames(false)[type.getDefaultDeviceIndex(false)] : *lost;
    if (!isListed(name))
        return false;
    // A listed one may still give no answer.
    const std::unique_ptr<juce::AudioIODevice> device(type.createDevice(name, {}));
    return device != nullptr && !device->getOutputChannelNames().isEmpty();
}

} // namespace Sampler
