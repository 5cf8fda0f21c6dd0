#include "QvFrontend/MainWindow/ClickFocusKeeper.h"

namespace Sampler
{

ClickFocusKeeper::ClickFocusKeeper(juce::Component& watchedEditor) : editor(watchedEditor)
{
    editor.addMouseListener(this, true);
}

ClickFocusKeeper::~ClickFocusKeeper()
{
    editor.removeMouseListener(this);
}

void ClickFocusKeeper::noteFocus()
{
    chosen = juce::Component::getCurrentlyFocusedComponent();
    triggerAsyncUpdate();
}

void ClickFocusKeeper::handleAsyncUpdate()
{
    if (chosen == nullptr || !chosen->isShowing() || chosen->isCurrentlyBlockedByAnotherModalComponent())
        return;
    if (chosen->getPeer()->getLastFocusedSubcomponent()->hasKeyboardFocus(false))
        chosen->grabKeyboardFocus();
}

} // namespace Sampler
