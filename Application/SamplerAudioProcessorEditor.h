// The shell of the window that a host shows: it paints nothing and provides tooltips.

#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

namespace Sampler
{

class SamplerAudioProcessorEditor : public juce::AudioProcessorEditor
{
public:
    explicit SamplerAudioProcessorEditor(juce::AudioProcessor& owner) : AudioProcessorEditor(owner)
    {
        setFocusContainerType(FocusContainerType::keyboardFocusContainer);
    }
    /// Whoever deletes an editor has to tell its processor. Some hosts' wrappers do, the stand-alone window doesn't.
    ~SamplerAudioProcessorEditor() override { processor.editorBeingDeleted(this); }

    /// What fills the editor.
    virtual juce::Component& getSamplerComponent() = 0;

private:
    juce::TooltipWindow tooltipWindow{nullptr, 700};
};

} // namespace Sampler
