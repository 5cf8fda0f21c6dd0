// The content of the player's window: the view that contains all pages, and a corner with which the user can resize the
// window.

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

/// DefaultLook is the first base class, so that it is destroyed after all components that use it.
class QvSamplerAudioProcessorEditor : private DefaultLook, public SelfStyled<SamplerAudioProcessorEditor>
{
public:
    /// `lastPosition` is the position of the previous editor on the screen. The destructor updates it.
    QvSamplerAudioProcessorEditor(juce::AudioProcessor& owner, juce::UndoManager& undoManager, QvSamplerModel& model,
                                  std::optional<juce::Point<int>>& lastPosition);
    ~QvSamplerAudioProcessorEditor() override;

    juce::Component& getSamplerComponent() override { return presentationLayer.getSamplerComponent(); }
    QvPresentationLayer& getPresentationLayer() { return presentationLayer; }
    /// Called by the host. Uses this scale, and gives the editor its default size. If the editor wouldn't fit on the
    /// screen, uses a smaller size, and a smaller scale if necessary.
    void setScaleFactor(float newScale) override;
    void resized() override;
    /// Called when the user has resized the editor by dragging its corner. If the host hasn't resized its window too,
    /// the editor returns to the size of the window, so that it isn't cut off.
    void mouseUp(const juce::MouseEvent& event) override;

private:
    std::optional<juce::Point<int>>& position;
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
