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
    /// A processor must know when its editor is deleted. In some plug-in formats, JUCE tells the processor, but not in
    /// the stand-alone player. So the editor always does it itself.
    ~SamplerAudioProcessorEditor() override { processor.editorBeingDeleted(this); }

    /// Returns the component that fills the editor.
    virtual juce::Component& getSamplerComponent() = 0;

private:
    juce::TooltipWindow tooltipWindow{nullptr, 700};
};

} // namespace Sampler
