// Returns the keyboard focus to the editor when a menu, a dialog or the command window closes.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// When a menu or a dialog closes, window managers often give the focus to the host's main window. The next key that
/// the user presses could then start the host's playback.
class FocusReturner : private juce::FocusChangeListener, private juce::MouseListener, private juce::ComponentListener
{
public:
    explicit FocusReturner(juce::Component& watchedEditor);
    ~FocusReturner() override;

private:
    void globalFocusChanged(juce::Component*) override { noteFocus(); }
    /// A menu can get the focus and close again before JUCE reports the change of focus. So check the focus at each
    /// click too.
    void mouseDown(const juce::MouseEvent&) override { noteFocus(); }
    void componentVisibilityChanged(juce::Component& window) override;
    void componentBeingDeleted(juce::Component&) override { takeFocusBack(); }
    void noteFocus();
    void watch(juce::Component* window);
    void takeFocusBack();

    /// Belongs to the editor that the user last opened or used. If several editors are open in this process, only this
    /// editor takes the focus back.
    static inline const FocusReturner* lastUsed = nullptr;

    juce::Component& editor;
    juce::Component* windowWithFocus = nullptr;
};

} // namespace Sampler
