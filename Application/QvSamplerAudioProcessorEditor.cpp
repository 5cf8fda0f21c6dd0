#include "QvSamplerAudioProcessorEditor.h"

namespace Sampler
{
namespace
{

constexpr int smallWidth = 1000, smallHeight = 730;
constexpr int largeWidth = 1380, largeHeight = 840;
constexpr int cornerSize = 16;

bool isScreenLarge()
{
    const auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    return display != nullptr && display->userArea.getHeight() >= 900;
}

/// Keeps the keyboard focus where a click has put it.
///
/// At each click a window manager focuses the host's window, and JUCE takes the focus back for the editor's. X confirms
/// that only after the click has been handled, and JUCE then restores the component that had the focus before.
class ClickFocusKeeper : private juce::MouseListener, private juce::ComponentListener, private juce::AsyncUpdater
{
public:
    /// The keeper ends with the editor.
    static void attachTo(juce::Component& editor)
    {
        auto* keeper = new ClickFocusKeeper;
        editor.addMouseListener(keeper, true);
        editor.addComponentListener(keeper);
    }

private:
    void componentBeingDeleted(juce::Component& editor) override
    {
        editor.removeMouseListener(this);
        editor.removeComponentListener(this);
        delete this;
    }

    void mouseDown(const juce::MouseEvent&) override { noteFocus(); }
    void mouseUp(const juce::MouseEvent&) override { noteFocus(); }
    void mouseDoubleClick(const juce::MouseEvent&) override { noteFocus(); }

    void noteFocus()
    {
        chosen = juce::Component::getCurrentlyFocusedComponent();
        triggerAsyncUpdate();
    }

    void handleAsyncUpdate() override
    {
        if (chosen == nullptr || !chosen->isShowing() || chosen->isCurrentlyBlockedByAnotherModalComponent())
            return;
        if (chosen->getPeer()->getLastFocusedSubcomponent()->hasKeyboardFocus(false))
            chosen->grabKeyboardFocus();
    }

    juce::Component::SafePointer<juce::Component> chosen;
};

} // namespace

QvSamplerAudioProcessorEditor::QvSamplerAudioProcessorEditor(juce::AudioProcessor& owner,
                                                             juce::UndoManager& undoManager, QvSamplerModel& model)
    : SelfStyled(owner), presentationLayer(model, undoManager)
{
    isScreenLarge() ? setSize(largeWidth, largeHeight) : setSize(smallWidth, smallHeight);
    sizeLimits.setMinimumSize(smallWidth, smallHeight);

    presentationLayer.getSamplerComponent().setExplicitFocusOrder(1);
    corner.setExplicitFocusOrder(2);
    addAndMakeVisible(presentationLayer.getSamplerComponent());
    addAndMakeVisible(corner);
    ClickFocusKeeper::attachTo(*this);
}

void QvSamplerAudioProcessorEditor::resized()
{
    corner.setBounds(getWidth() - cornerSize, getHeight() - cornerSize, cornerSize, cornerSize);
    presentationLayer.getSamplerComponent().setBounds(getLocalBounds());
}

} // namespace Sampler
