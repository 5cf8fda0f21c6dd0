// A keyboard for the mouse and the computer's keys.

#pragma once

#include <juce_audio_utils/juce_audio_utils.h>

namespace Sampler
{

class QvMidiKeyboardComponent : public juce::Component
{
public:
    QvMidiKeyboardComponent();

    void resized() override;

    juce::MidiKeyboardState state;
    juce::MidiKeyboardComponent keys{state, juce::MidiKeyboardComponent::horizontalKeyboard};
};

} // namespace Sampler
