// The settings page.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace juce
{
class AudioDeviceManager;
}

namespace Sampler
{

class QvOptionsView : public juce::Component
{
public:
    QvOptionsView();
    ~QvOptionsView() override;

    /// Adds the choice of audio and MIDI devices. The manager outlives the view.
    void showDevices(juce::AudioDeviceManager& deviceManager);

    void resized() override;

private:
    std::unique_ptr<juce::Component> devices;
};

} // namespace Sampler
