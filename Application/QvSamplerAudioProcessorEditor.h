// The player's window content: the presentation layer's main view and a resize corner.

#pragma once

#include "QvFrontend/MainWindow/QvPresentationLayer.h"
#include "QvFrontend/Toolkit/QvLookAndFeel.h"
#include "SamplerAudioProcessorEditor.h"

namespace Sampler
{

class QvSamplerAudioProcessorEditor : public SamplerAudioProcessorEditor, public QvLookAndFeel
{
public:
    QvSamplerAudioProcessorEditor(juce::AudioProcessor& owner, juce::UndoManager& undoManager, QvSamplerModel& model);
    ~QvSamplerAudioProcessorEditor() override;

    juce::Component& getSamplerComponent() override { return presentationLayer.getView(); }
    void resized() override;

private:
    QvPresentationLayer presentationLayer;
    juce::ComponentBoundsConstrainer sizeLimits;
    juce::ResizableCornerComponent corner{this, &sizeLimits};
};

} // namespace Sampler
