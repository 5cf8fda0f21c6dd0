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
    // If this click has opened a menu, the menu keeps the keyboard focus.
    if (clicked->isCurrentlyBlockedByAnotherModalComponent())
        return;
    allowFocusAtAnyTime(editor);
    // The click may have hidden the clicked component. In this case, one of its parents gets the focus.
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

/// JUCE may have moved the focus back to the component that had it before the click. So focus the chosen component
/// again.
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
