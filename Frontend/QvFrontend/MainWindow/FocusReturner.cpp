#include "QvFrontend/MainWindow/FocusReturner.h"

#include "QvFrontend/Toolkit/Dialogs/WindowStacking.h"

namespace Sampler
{

FocusReturner::FocusReturner(juce::Component& watchedEditor) : editor(watchedEditor)
{
    juce::Desktop::getInstance().addFocusChangeListener(this);
    juce::Desktop::getInstance().addGlobalMouseListener(this);
    // Treat a new editor as the last used one, even if the user hasn't clicked it yet. A message dialog may get the
    // focus before the editor does, and the editor should get the focus when this dialog closes.
    lastUsed = this;
}

FocusReturner::~FocusReturner()
{
    juce::Desktop::getInstance().removeGlobalMouseListener(this);
    juce::Desktop::getInstance().removeFocusChangeListener(this);
    watch(nullptr);
    if (lastUsed == this)
        lastUsed = nullptr;
}

void FocusReturner::noteFocus()
{
    auto* const window = findFocusedWindow();
    if (window == editor.getTopLevelComponent())
    {
        lastUsed = this;
        watch(nullptr);
    }
    else if (windowWithFocus == nullptr)
        watch(window);
}

void FocusReturner::watch(juce::Component* window)
{
    if (windowWithFocus != nullptr)
        windowWithFocus->removeComponentListener(this);
    windowWithFocus = window;
    if (windowWithFocus != nullptr)
        windowWithFocus->addComponentListener(this);
}

void FocusReturner::componentVisibilityChanged(juce::Component& window)
{
    if (!window.isVisible())
        takeFocusBack();
}

/// Gives the keyboard focus to the editor. This happens while the menu or dialog is still closing, before the window
/// manager gives the focus to another window.
void FocusReturner::takeFocusBack()
{
    watch(nullptr);
    // If the user has closed a menu by clicking into the host's window, the host keeps the focus. isForegroundProcess()
    // returns false in this case.
    if (auto* peer = editor.getPeer(); peer != nullptr && lastUsed == this && juce::Process::isForegroundProcess())
        peer->grabFocus();
}

} // namespace Sampler
