// The window in which the user types commands. It is a separate window on the desktop, even in the plug-in.

#pragma once

#include "QvFrontend/Commander/QvCommanderHost.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <sstream>

namespace Sampler
{

/// The window is hidden at first. Closing it only hides it again, so its text is still there when the user opens it the
/// next time.
class QvCommanderWindow : public QvCommanderHost,
                          public juce::DocumentWindow,
                          public juce::TextEditor::Listener,
                          private juce::Timer
{
public:
    QvCommanderWindow();

    /// Shows the window in front of the opener's window and gives it the keyboard focus. If the window is already
    /// visible, hides it.
    void toggle(juce::Component& opener);

    /// Runs the current line up to the caret as a command. When the answer is complete, it appears with a new prompt.
    /// Text that the user has typed in the meantime moves behind the new prompt.
    void textEditorReturnKeyPressed(juce::TextEditor&) override;
    void textEditorEscapeKeyPressed(juce::TextEditor&) override { setVisible(false); }
    void closeButtonPressed() override { setVisible(false); }
    void resized() override;

    juce::TextEditor console{"Console"};

private:
    void setUpConsole();
    juce::String getCommandBeforeCaret() const;
    void timerCallback() override;

    std::ostringstream answer;
    int answerPlace = 0;
    juce::ComponentBoundsConstrainer sizeLimits;
    juce::ResizableCornerComponent resizer{this, &sizeLimits};
};

} // namespace Sampler
