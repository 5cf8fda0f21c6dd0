#include "QvFrontend/MainWindow/ClickFocusKeeper.h"

#include "QvFrontend/MainWindow/FocusOrder.h"
#include "QvFrontend/Toolkit/Dialogs/WindowStacking.h"

namespace Sampler
{

ClickFocusKeeper::ClickFocusKeeper(juce::Component& watchedEditor) : editor(watchedEditor)
{
    editor.addMouseListener(this, true);
    juce::Desktop::getInstance().addFocusChangeListener(this);
}

ClickFocusKeeper::~ClickFocusKeeper()
{
    juce::Desktop::getInstance().removeFocusChangeListener(this);
    editor.removeMouseListener(this);
}

void ClickFocusKeeper::mouseDown(const juce::MouseEvent& event)
{
    auto* clicked = event.eventComponent;
    // A menu that the press has opened keeps the keys.
    if (clicked->isCurrentlyBlockedByAnotherModalComponent())
        return;
    allowFocusAtAnyTime(editor);
    // The press may have hidden what was clicked.
    while (clicked != nullptr && !(clicked->isShowing() && takesKeys(*clicked)))
        clicked = clicked->getParentComponent();
    if (clicked != nullptr)
        clicked->grabKeyboardFocus();
    noteFocus();
}

void ClickFocusKeeper::noteFocus()
{
    chosen = juce::Component::getCurrentlyFocusedComponent();
    triggerAsyncUpdate();
}

/// X has confirmed the focus of the editor's window by now, and JUCE has restored the component that had it before.
void ClickFocusKeeper::handleAsyncUpdate()
{
    if (chosen != nullptr && chosen->isShowing() && !chosen->isCurrentlyBlockedByAnotherModalComponent() &&
        chosen->getPeer()->getLastFocusedSubcomponent()->hasKeyboardFocus(false))
        chosen->grabKeyboardFocus();
}

void ClickFocusKeeper::globalFocusChanged(juce::Component* focused)
{
    if (focused == nullptr && editor.isMouseOver(true) && !editor.isCurrentlyBlockedByAnotherModalComponent() &&
        isFocusAround(editor))
        editor.getPeer()->grabFocus();
}

} // namespace Sampler
