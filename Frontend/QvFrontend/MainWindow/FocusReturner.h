// Gives the editor the keyboard focus back when the menu, dialog or command window that took it closes.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Left to itself, a window manager picks the host's main window, where the next key starts the transport.
class FocusReturner : private juce::FocusChangeListener, private juce::MouseListener, private juce::ComponentListener
{
public:
    explicit FocusReturner(juce::Component& watchedEditor);
    ~FocusReturner() override;

private:
    void globalFocusChanged(juce::Component*) override { noteFocus(); }
    /// A tap gives a menu the focus and closes it before the change is announced.
    void mouseDown(const juce::MouseEvent&) override { noteFocus(); }
    void componentVisibilityChanged(juce::Component& window) override;
    void componentBeingDeleted(juce::Component&) override { takeFocusBack(); }
    void noteFocus();
    void watch(juce::Component* window);
    void takeFocusBack();

    /// Of all editors in the process, the one that the user last opened or worked in.
    static inline const FocusReturner* lastUsed = nullptr;

    juce::Component& editor;
    juce::Component* borrower = nullptr;
};

} // namespace Sampler
