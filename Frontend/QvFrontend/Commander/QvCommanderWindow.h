// The command console of an editor: a desktop window of its own, in the plug-in too.

#pragma once

#include "QvFrontend/Commander/QvCommanderHost.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <sstream>

namespace Sampler
{

/// Hidden at first. Closing only hides it, and it keeps its text.
class QvCommanderWindow : public QvCommanderHost,
                          public juce::DocumentWindow,
                          public juce::TextEditor::Listener,
                          private juce::Timer
{
public:
    QvCommanderWindow();

    /// Shows it over the opener's window, with the focus in the console, or hides it.
    void toggle(juce::Component& opener);

    /// Runs the line up to the caret. The answer and a new prompt follow right there, as soon as they are complete.
    /// What is typed meanwhile waits behind them.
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
