/*
 * Shows one message as a column of labels on a coloured background. The constructor gives the
 * labels a common look, show() fills them, and resized() stacks them. A view can be filled again
 * with another message at any time, which lets the list reuse its rows.
 */
#include "QvFrontend/Console/QvConsoleMessageView.h"

#include "Backend/Console/ConsoleMessage.h"

namespace Sampler
{

QvConsoleMessageView::QvConsoleMessageView() : Component("Console Message View")
{
    for (auto* label :
         std::initializer_list<QvLabel*>{&severity, &title, &body, &timeStamp, &sourceFile, &lineNumber, &details})
    {
        label->setQvFont(QvFont::normal);
        label->setColour(juce::Label::textColourId, QvLookAndFeel::getQvColour(QvColours::light));
        label->setTextLeftMargin(margin);
        addAndMakeVisible(label);
    }
}

// The labels keep copies of the texts, so the message needn't outlive this call.
void QvConsoleMessageView::show(const ConsoleMessage& message, juce::Colour backgroundColour)
{
    const auto write = [](juce::Label& label, const std::string& text)
    { label.setText(text, juce::dontSendNotification); };
    write(severity, toSeverityName(message.severity));
    write(title, message.title);
    write(body, message.text);
    write(timeStamp, message.timeStamp);
    write(sourceFile, message.sourceFile);
    write(lineNumber, std::to_string(message.line));
    write(details, message.detail);
    // The labels repaint themselves when their text changes. Only a new background needs a repaint
    // of the whole row.
    if (std::exchange(background, backgroundColour) != backgroundColour)
        repaint();
}

void QvConsoleMessageView::resized()
{
    auto area = getLocalBounds().withTrimmedTop(15);
    severity.setBounds(area.removeFromTop(20));
    title.setBounds(area.removeFromTop(20));
    body.setBounds(area.removeFromTop(100));
    timeStamp.setBounds(area.removeFromTop(20));
    sourceFile.setBounds(area.removeFromTop(20));
    lineNumber.setBounds(area.removeFromTop(20));
    // The details get what is left: of the 350 pixels, 215 are used above, so 135 remain.
    details.setBounds(area);
}

} // namespace Sampler
