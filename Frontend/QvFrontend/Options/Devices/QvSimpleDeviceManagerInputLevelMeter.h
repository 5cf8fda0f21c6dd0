// A meter for the signal that the audio device records. It is updated 20 times per second.

#pragma once

#include <juce_audio_devices/juce_audio_devices.h>
#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvSimpleDeviceManagerInputLevelMeter : public juce::Component, private juce::Timer
{
public:
    explicit QvSimpleDeviceManagerInputLevelMeter(juce::AudioDeviceManager& manager);

    void paint(juce::Graphics& g) override;

private:
    void timerCallback() override;

    /// The device manager measures the level only while this object exists.
    const juce::AudioDeviceManager::LevelMeter::Ptr inputLevel;
    float level = 0;
};

} // namespace Sampler
