// The player's window content: the presentation layer's main view and a resize corner.

#pragma once

#include "QvFrontend/MainWindow/ClickFocusKeeper.h"
#include "QvFrontend/MainWindow/FocusReturner.h"
#include "QvFrontend/MainWindow/QvPresentationLayer.h"
#include "QvFrontend/MainWindow/SharedColormaps.h"
#include "QvFrontend/Toolkit/Look/DefaultLook.h"
#include "QvFrontend/Toolkit/Look/SelfStyled.h"
#include "SamplerAudioProcessorEditor.h"
#include "UnsavedWorkNotifier.h"

namespace Sampler
{

/// The default look comes first, so that it outlasts everything that is drawn.
class QvSamplerAudioProcessorEditor : private DefaultLook, public SelfStyled<SamplerAudioProcessorEditor>
{
public:
    QvSamplerAudioProcessorEditor(juce::AudioProcessor& owner, juce::UndoManager& undoManager, QvSamplerModel& model);

    juce::Component& getSamplerComponent() override { return presentationLayer.getSamplerComponent(); }
    QvPresentationLayer& getPresentationLayer() { return presentationLayer; }
    /// The host's. The editor chooses its size anew, and a smaller scale where the screen wouldn't hold it.
    void setScaleFactor(float newScale) override;
    void resized() override;

private:
    float hostScale = 0;
    QvPresentationLayer presentationLayer;
    juce::ComponentBoundsConstrainer sizeLimits;
    juce::ResizableCornerComponent corner{this, &sizeLimits};
    ClickFocusKeeper focusKeeper{*this};
    FocusReturner focusReturner{*this};
    SharedColormaps colormaps;
    UnsavedWorkNotifier unsavedWorkNotifier{*this};
};

} // namespace Sampler
