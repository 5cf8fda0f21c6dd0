#include "Standalone/StandalonePlayer.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Devices/QvDeviceOptionsModel.h"

namespace Sampler
{
namespace
{

std::unique_ptr<QvSamplerAudioProcessor> createStandaloneProcessor()
{
    using juce::AudioProcessor;
    AudioProcessor::setTypeOfNextNewPlugin(AudioProcessor::wrapperType_Standalone);
    const juce::ScopeGuard restore{[]
                                   { AudioProcessor::setTypeOfNextNewPlugin(AudioProcessor::wrapperType_Undefined); }};
    return std::make_unique<QvSamplerAudioProcessor>();
}

} // namespace

StandalonePlayer::StandalonePlayer() : processor(createStandaloneProcessor()) {}

StandalonePlayer::~StandalonePlayer()
{
    deviceManager.removeChangeListener(this);
    deviceManager.removeMidiInputDeviceCallback({}, &callback);
    deviceManager.removeAudioCallback(&callback);
}

void StandalonePlayer::openDevices()
{
    const auto saved = juce::parseXML(processor->getSamplerModel().getDeviceOptions().audioDeviceConfiguration.get());
    if (const auto failure = deviceManager.initialise(0, 2, saved.get(), true); failure.isNotEmpty())
        report(ConsoleMessageSeverity::ERROR, "Audio Device", "Cannot open the audio device.", failure.toStdString());
    if (saved == nullptr)
        for (const auto& input : juce::MidiInput::getAvailableDevices())
            deviceManager.setMidiInputDeviceEnabled(input.identifier, true);

    deviceManager.addAudioCallback(&callback);
    deviceManager.addMidiInputDeviceCallback({}, &callback);
    deviceManager.addChangeListener(this);
}

void StandalonePlayer::changeListenerCallback(juce::ChangeBroadcaster*)
{
    if (const auto state = deviceManager.createStateXml())
        processor->getSamplerModel().getDeviceOptions().setAudioDeviceConfiguration(state->toString().toStdString());
}

} // namespace Sampler
