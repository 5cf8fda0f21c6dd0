#include "Standalone/StandalonePlayer.h"

#include "QvBackend/Devices/QvDeviceOptionsModel.h"

#include <dlfcn.h>

namespace Sampler
{
namespace
{

/// What the user has chosen, as it is stored.
struct Choices
{
    static constexpr auto switchedOffTag = "MIDIINPUTOFF";

    explicit Choices(const std::string& text)
    {
        const auto stored = juce::parseXML(text);
        if (stored == nullptr)
            return;
        for (const auto* input : stored->getChildWithTagNameIterator(switchedOffTag))
            switchedOffInputs.insert(input->getStringAttribute("name").toStdString());
        device = *stored;
        device.deleteAllChildElements();
    }

    std::string toText() const
    {
        auto stored = device;
        for (const auto& name : switchedOffInputs)
            stored.createNewChildElement(switchedOffTag)->setAttribute("name", juce::String(name));
        return stored.toString().toStdString();
    }

    juce::XmlElement device{"DEVICESETUP"};
    MidiInputKeeper::Names switchedOffInputs;
};

/// The driver's default device, once it has one.
juce::XmlElement chooseDriver(const juce::String& driver)
{
    juce::XmlElement choice("DEVICESETUP");
    choice.setAttribute("deviceType", driver);
    // No device has this name, so the default one will stand in.
    choice.setAttribute("audioOutputDeviceName", "<< default >>");
    return choice;
}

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
    const Choices stored(processor->getSamplerModel().getDeviceOptions().audioDeviceConfiguration.get());
    chosenDevice = stored.device;
    lastSwitchedOff = stored.switchedOffInputs;

    openOrReport();
    deviceManager.addAudioCallback(&callback);
    deviceManager.addMidiInputDeviceCallback({}, &callback);
    deviceManager.addChangeListener(this);
}

void StandalonePlayer::openOrReport()
{
    const auto failure = openChosenDevice(lastSwitchedOff);
    const bool hasChosenNone =
        chosenDevice.hasAttribute("deviceType") && chosenDevice.getStringAttribute("audioOutputDeviceName").isEmpty();
    if (failure.isNotEmpty() || (deviceManager.getCurrentAudioDevice() == nullptr && !hasChosenNone))
        lostDevice.reportMissing(failure);
}

juce::String StandalonePlayer::openChosenDevice(const MidiInputKeeper::Names& switchedOffInputs)
{
    // What has just been chosen counts.
    deviceManager.dispatchPendingMessages();
    const bool isChosen = chosenDevice.hasAttribute("deviceType");
    auto failure = deviceManager.initialise(0, 2, isChosen ? &chosenDevice : nullptr, false);
    // Only its own driver's default device stands in for the chosen one: another driver might hold the sound card that
    // JACK's server is about to open.
    if (isChosen && failure.isNotEmpty())
        failure = deviceManager.getCurrentDeviceTypeObject()->getDeviceNames(false).isEmpty()
                      ? juce::String()
                      : deviceManager.initialise(0, 2, nullptr, false);
    // The manager tries only the first driver that lists a device.
    if (!isChosen && deviceManager.getCurrentAudioDevice() == nullptr)
        if (const auto* driver = lostDevice.findAnsweringDriver())
            deviceManager.setCurrentAudioDeviceType(driver->getTypeName(), false);
    if (deviceManager.getCurrentAudioDevice() != nullptr)
        failure.clear();
    lastSetup = deviceManager.getAudioDeviceSetup();
    lastDriver = deviceManager.getCurrentAudioDeviceType();
    midiInputKeeper.start(switchedOffInputs);
    return failure;
}

void StandalonePlayer::changeListenerCallback(juce::ChangeBroadcaster*)
{
    callback.releaseMissingInputs(deviceManager);

    // Another player may have stored its user's choices since. Only what has changed here is written over them.
    auto& options = processor->getSamplerModel().getDeviceOptions();
    options.loadFromFile();
    Choices stored(options.audioDeviceConfiguration.get());

    // Whenever a MIDI input is switched, the manager also writes down the device that it has just then. It may have
    // none, or one that stands in for the chosen one.
    const auto setup = deviceManager.getAudioDeviceSetup();
    const auto driver = deviceManager.getCurrentAudioDeviceType();
    // As when JACK is chosen before its server has started.
    const bool isWaitingForDriver = driver != lastDriver && setup.outputDeviceName.isEmpty();
    if (setup != lastSetup || isWaitingForDriver)
    {
        if (isWaitingForDriver)
            chosenDevice = chooseDriver(driver);
        else if (const auto state = deviceManager.createStateXml())
            chosenDevice = *state;
        chosenDevice.deleteAllChildElements();
        stored.device = chosenDevice;
    }
    lastSetup = setup;
    lastDriver = driver;

    if (const auto& names = midiInputKeeper.getSwitchedOff(); names != lastSwitchedOff)
        stored.switchedOffInputs = lastSwitchedOff = names;
    options.setAudioDeviceConfiguration(stored.toText());
    if (isWaitingForDriver)
        openOrReport();
}

} // namespace Sampler
