#include "Standalone/StandalonePlayer.h"

#include "QvBackend/Devices/QvDeviceOptionsModel.h"

#include <dlfcn.h>

namespace Sampler
{
namespace
{

constexpr auto switchedOffTag = "MIDIINPUTOFF";

std::unique_ptr<QvSamplerAudioProcessor> createStandaloneProcessor()
{
    using juce::AudioProcessor;
    AudioProcessor::setTypeOfNextNewPlugin(AudioProcessor::wrapperType_Standalone);
    const juce::ScopeGuard restore{[]
                                   { AudioProcessor::setTypeOfNextNewPlugin(AudioProcessor::wrapperType_Undefined); }};
    return std::make_unique<QvSamplerAudioProcessor>();
}

/// Its library would write some lines to the terminal, or the system's log, whenever no server answers.
void silenceJack()
{
    using Listener = void (*)(const char* message);
    constexpr Listener ignore = [](const char*) {};
    if (void* const library = ::dlopen("libjack.so.0", RTLD_LAZY))
        for (const auto* name : {"jack_set_error_function", "jack_set_info_function"})
            if (void* const function = ::dlsym(library, name))
                reinterpret_cast<void (*)(Listener)>(function)(ignore);
}

} // namespace

StandalonePlayer::StandalonePlayer() : processor(createStandaloneProcessor())
{
    silenceJack();
}

StandalonePlayer::~StandalonePlayer()
{
    deviceManager.removeChangeListener(this);
    deviceManager.removeMidiInputDeviceCallback({}, &callback);
    deviceManager.removeAudioCallback(&callback);
}

void StandalonePlayer::openDevices()
{
    MidiInputKeeper::Names switchedOff;
    const auto& stored = processor->getSamplerModel().getDeviceOptions().audioDeviceConfiguration;
    if (const auto state = juce::parseXML(stored.get()))
    {
        for (const auto* input : state->getChildWithTagNameIterator(switchedOffTag))
            switchedOff.insert(input->getStringAttribute("name").toStdString());
        chosenDevice = *state;
        chosenDevice.deleteAllChildElements();
    }

    const auto failure = openChosenDevice(switchedOff);
    const bool hasChosenNone =
        chosenDevice.hasAttribute("deviceType") && chosenDevice.getStringAttribute("audioOutputDeviceName").isEmpty();
    if (failure.isNotEmpty() || (deviceManager.getCurrentAudioDevice() == nullptr && !hasChosenNone))
        lostDevice.reportMissing(failure);
    deviceManager.addAudioCallback(&callback);
    deviceManager.addMidiInputDeviceCallback({}, &callback);
    deviceManager.addChangeListener(this);
}

juce::String StandalonePlayer::openChosenDevice(const MidiInputKeeper::Names& switchedOffInputs)
{
    // What has just been chosen counts.
    deviceManager.dispatchPendingMessages();
    const bool isChosen = chosenDevice.hasAttribute("deviceType");
    auto failure = deviceManager.initialise(0, 2, isChosen ? &chosenDevice : nullptr, true);
    // The manager tries only the first driver that lists a device.
    if (!isChosen && deviceManager.getCurrentAudioDevice() == nullptr)
        if (const auto* driver = lostDevice.findAnsweringDriver())
            deviceManager.setCurrentAudioDeviceType(driver->getTypeName(), false);
    if (deviceManager.getCurrentAudioDevice() != nullptr)
        failure.clear();
    lastSetup = deviceManager.getAudioDeviceSetup();
    midiInputKeeper.start(switchedOffInputs);
    return failure;
}

void StandalonePlayer::changeListenerCallback(juce::ChangeBroadcaster*)
{
    callback.releaseMissingInputs(deviceManager);

    // Whenever a MIDI input is switched, the manager also writes down the device that it has just then. It may have
    // none, or one that stands in for the chosen one.
    if (const auto setup = deviceManager.getAudioDeviceSetup(); setup != lastSetup)
    {
        lastSetup = setup;
        if (const auto state = deviceManager.createStateXml())
            chosenDevice = *state;
        chosenDevice.deleteAllChildElements();
    }

    auto state = chosenDevice;
    for (const auto& name : midiInputKeeper.getSwitchedOff())
        state.createNewChildElement(switchedOffTag)->setAttribute("name", juce::String(name));
    processor->getSamplerModel().getDeviceOptions().setAudioDeviceConfiguration(state.toString().toStdString());
}

} // namespace Sampler
