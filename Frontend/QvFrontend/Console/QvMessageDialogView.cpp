/*
 * Lays out and fills the dialog for a single message. The title is painted directly, while the
 * text and the details have their own components. The buttons are only placed here; whoever owns
 * the dialog has to react to them.
 */
#include "QvFrontend/Console/QvMessageDialogView.h"

#include "Backend/Console/ConsoleMessage.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{

QvMessageDialogView::QvMessageDialogView() : Component("Message Dialog View")
{
    body.setColour(juce::Label::textColourId, juce::Colours::black);
    body.setQvFont(QvFont::small);
    addAndMakeVisible(body);

    detail.setMultiLine(true);
    detail.setReadOnly(true);
    // Lets the Return key pass through the text editor, so that keyPressed() gets it even if the
    // details have the focus.
    detail.setEscapeAndReturnKeysConsumed(false);
    detail.setColour(juce::TextEditor::textColourId, juce::Colours::black);
    detail.setColour(juce::TextEditor::backgroundColourId, QvLookAndFeel::getQvColour(QvColours::light));
    detail.setColour(juce::TextEditor::outlineColourId, QvLookAndFeel::getQvColour(QvColours::outline));
    detail.setFont(QvLookAndFeel::getQvFont(QvFont::large));
    addAndMakeVisible(detail);

    for (auto* button : {&closeButton, &messagesButton})
        addAndMakeVisible(button);
    setSize(480, 300);
}

void QvMessageDialogView::show(const ConsoleMessage& message)
{
    setName(toSeverityName(message.severity));
    title = message.title;
    body.setText(message.text, juce::dontSendNotification);
    detail.setText(message.detail, false);
    // The title isn't a component, so it changes on the screen only with a repaint.
    repaint();
}

void QvMessageDialogView::paint(juce::Graphics& graphics)
{
    graphics.fillAll(QvLookAndFeel::getQvColour(QvColours::light));
    drawTextLine(graphics, title, QvFont::large, juce::Colours::black, {15, 18, getWidth() - 15, 15});
}

void QvMessageDialogView::resized()
{
    const int width = getWidth();
    // At a width of 480, this button covers 314 to 383 and the next one 394 to 463.
    closeButton.setBounds(width - 166, 261, 69, 20);
    messagesButton.setBounds(width - 86, 261, 69, 20);
    body.setBounds(15, 35, width - 30, 45);
    detail.setBounds(12, 75, width - 27, 160);
}

bool QvMessageDialogView::keyPressed(const juce::KeyPress& key)
{
    if (key != juce::KeyPress(juce::KeyPress::returnKey))
        return false;
    // The click is delivered later as a message, so the dialog isn't closed while it is still
    // handling the key.
    closeButton.triggerClick();
    return true;
}

} // namespace Sampler
