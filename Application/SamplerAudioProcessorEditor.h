// The base class of the plug-in's editor. It shows tooltips, but paints nothing itself.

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
    /// The processor has to know when its editor is deleted. JUCE tells the processor in some plug-in formats, but not
    /// in the stand-alone player. So the editor always tells the processor itself.
    ~SamplerAudioProcessorEditor() override { processor.editorBeingDeleted(this); }

    /// Returns the component that fills the editor.
    virtual juce::Component& getSamplerComponent() = 0;

private:
    juce::TooltipWindow tooltipWindow{nullptr, 700};
};

} // namespace Sampler
