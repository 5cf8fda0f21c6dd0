#include "QvFrontend/Commander/QvCommanderWindow.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Dialogs/WindowStacking.h"

namespace Sampler
{
namespace
{

constexpr auto prompt = "> ";
constexpr juce::uint32 background = 0xffeeeeee;
constexpr int resizerSize = 16;
constexpr int answerPollingMs = 50;

/// Returns the monospaced font. The typeface has to be part of the font. If the font only contained the name of the
/// typeface, our look-and-feel would replace it with Hind, the typeface of the other pages.
juce::Font getMonospacedFont()
{
    const juce::Font named(juce::Font::getDefaultMonospacedFontName(), 16.0f, juce::Font::plain);
    return juce::Font(juce::Font::getDefaultTypefaceForFont(named)).withHeight(named.getHeight());
}

} // namespace

// Doesn't add the window to the desktop, because most users never open it. toggle() adds it when it is needed.
QvCommanderWindow::QvCommanderWindow() : DocumentWindow("Commander", juce::Colour(background), closeButton, false)
{
    setUsingNativeTitleBar(true);
    setUpConsole();
    setContentNonOwned(&console, true);
    console.addAndMakeVisible(resizer, 10);
    sizeLimits.setSizeLimits(200, 100, 1920, 1080);
    // The window manager gives the keyboard focus to the window. With these settings, JUCE passes the focus on to the
    // console.
    setWantsKeyboardFocus(false);
    setFocusContainerType(FocusContainerType::keyboardFocusContainer);
}

void QvCommanderWindow::setUpConsole()
{
    console.setSize(800, 600);
    console.setColour(juce::TextEditor::backgroundColourId, juce::Colour(background));
    console.setColour(juce::CaretComponent::caretColourId, juce::Colours::black);
    console.setMultiLine(true, false);
    console.setTabKeyUsedAsCharacter(true);
    console.applyFontToAllText(getMonospacedFont());
    console.applyColourToAllText(juce::Colours::black);
    console.setExplicitFocusOrder(1);
    console.addListener(this);
    console.insertTextAtCaret(prompt);
}

void QvCommanderWindow::toggle(juce::Component& opener)
{
    const bool isNew = !isOnDesktop();
    if (isNew)
    {
        addToDesktop();
        // Escape opens this window. If the window appeared behind the editor, Escape would seem to do nothing.
        keepOver(*this, opener);
    }
    // The user may have removed the monitor on which this window was open the last time.
    const auto monitors = juce::Desktop::getInstance().getDisplays().getRectangleList(false);
    if (isNew || !monitors.containsPoint(getBounds().getCentre()))
        centreAroundComponent(&opener, getWidth(), getHeight());
    setVisible(!isVisible());
    if (isShowing())
    {
        toFront(true);
        console.grabKeyboardFocus();
    }
}

juce::String QvCommanderWindow::getCommandBeforeCaret() const
{
    const auto line = console.getTextInRange({0, console.getCaretPosition()}).fromLastOccurrenceOf("\n", false, false);
    return line.startsWith(prompt) ? line.fromFirstOccurrenceOf(prompt, false, false) : line;
}

void QvCommanderWindow::textEditorReturnKeyPressed(juce::TextEditor&)
{
    if (isTimerRunning())
        return;
    const auto command = getCommandBeforeCaret().toStdString();
    console.insertTextAtCaret("\n");
    answerPlace = console.getCaretPosition();
    if (command.empty())
        return;

    for (auto* listener : listeners)
        runAndReport([&] { listener->execute(command, answer); });
    timerCallback();
}

void QvCommanderWindow::timerCallback()
{
    bool isComplete = true;
    for (auto* listener : listeners)
        runAndReport([&] { isComplete = listener->completeAnswer(answer) && isComplete; });
    if (!isComplete)
        return startTimer(answerPollingMs);

    stopTimer();
    const int typedCount = std::max(console.getCaretPosition() - answerPlace, 0);
    console.setCaretPosition(answerPlace);
    // Insert the whole text at once, because the text editor lays out all of its text again after every insertion.
    console.insertTextAtCaret(std::exchange(answer, {}).str() + prompt);
    console.setCaretPosition(console.getCaretPosition() + typedCount);
}

void QvCommanderWindow::resized()
{
    resizer.setBounds(getWidth() - resizerSize, getHeight() - resizerSize, resizerSize, resizerSize);
    DocumentWindow::resized();
}

} // namespace Sampler
