#include "QvFrontend/MainWindow/FocusReturner.h"

#include "QvFrontend/Toolkit/Dialogs/WindowStacking.h"

namespace Sampler
{

FocusReturner::FocusReturner(juce::Component& watchedEditor) : editor(watchedEditor)
{
    juce::Desktop::getInstance().addFocusChangeListener(this);
    juce::Desktop::getInstance().addGlobalMouseListener(this);
    // A message may take the focus before the new editor has had it.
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
    else if (borrower == nullptr)
        watch(window);
}

void FocusReturner::watch(juce::Component* window)
{
    if (borrower != nullptr)
        borrower->removeComponentListener(this);
    borrower = window;
    if (borrower != nullptr)
        borrower->addComponentListener(this);
}

void FocusReturner::componentVisibilityChanged(juce::Component& window)
{
    if (!window.isVisible())
        takeFocusBack();
}

/// The window is still on the screen, so the window manager never has to choose.
void FocusReturner::takeFocusBack()
{
    watch(nullptr);
    // A menu also closes because the user has clicked into the host.
    if (auto* peer = editor.getPeer(); peer != nullptr && lastUsed == this && juce::Process::isForegroundProcess())
        peer->grabFocus();
}

} // namespace Sampler
