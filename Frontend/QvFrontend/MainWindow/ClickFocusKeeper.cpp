#include "QvFrontend/MainWindow/ClickFocusKeeper.h"

#include "QvFrontend/Keyboard/QvKeyboardComponent.h"
#include "QvFrontend/MainWindow/FocusOrder.h"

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

/// The pointer always enters before it presses, and JUCE moves the focus before anybody hears of the press.
void ClickFocusKeeper::mouseEnter(const juce::MouseEvent& event)
{
    if (!takesKeys(*event.eventComponent))
        event.eventComponent->setMouseClickGrabsKeyboardFocus(false);
}

void ClickFocusKeeper::mouseDown(const juce::MouseEvent& event)
{
    // A menu that the press has opened keeps the keys.
    if (auto& clicked = *event.eventComponent;
        !clicked.getMouseClickGrabsKeyboardFocus() && !clicked.isCurrentlyBlockedByAnotherModalComponent())
        moveFocusTowards(clicked);
    noteFocus();
    lastPress = juce::Time::getCurrentTime();
}

void ClickFocusKeeper::globalFocusChanged(juce::Component* focused)
{
    if (focused != nullptr || chosen == nullptr || !chosen->isShowing() ||
        chosen->isCurrentlyBlockedByAnotherModalComponent())
        return;
    // Otherwise it is the user who has turned to another window.
    constexpr int soonMs = 1000;
    if (editor.isMouseOver(true) && (juce::Time::getCurrentTime() - lastPress).inMilliseconds() < soonMs)
        chosen->grabKeyboardFocus();
}

void ClickFocusKeeper::moveFocusTowards(juce::Component& clicked) const
{
    auto* const peer = editor.getPeer();
    if (peer == nullptr)
        return;
    // The host's window may have the focus already.
    auto* focused = juce::Component::getCurrentlyFocusedComponent();
    if (focused == nullptr)
        focused = peer->getLastFocusedSubcomponent();
    peer->grabFocus();
    if (editor.isParentOf(focused) && dynamic_cast<QvKeyboardComponent*>(focused) != nullptr)
        return focused->grabKeyboardFocus();
    for (auto* each = &clicked; each != nullptr; each = each->getParentComponent())
        if (takesKeys(*each))
            return each->grabKeyboardFocus();
}

void ClickFocusKeeper::noteFocus()
{
    chosen = juce::Component::getCurrentlyFocusedComponent();
    triggerAsyncUpdate();
}

/// A click may end when the host's window has the focus.
void ClickFocusKeeper::noteNewFocus()
{
    if (juce::Component::getCurrentlyFocusedComponent() != nullptr)
        noteFocus();
}

void ClickFocusKeeper::handleAsyncUpdate()
{
    if (chosen == nullptr || !chosen->isShowing() || chosen->isCurrentlyBlockedByAnotherModalComponent())
        return;
    if (chosen->getPeer()->getLastFocusedSubcomponent()->hasKeyboardFocus(false))
        chosen->grabKeyboardFocus();
}

} // namespace Sampler
