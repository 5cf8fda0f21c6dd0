/*
 * Builds the console page from a row of labelled level boxes and a scrolling message list below
 * it.
 */
#include "QvFrontend/Console/QvConsoleView.h"

#include "Backend/Console/ConsoleMessage.h"

namespace Sampler
{

void prepareMessageLevelDropdown(juce::ComboBox& box)
{
    // Relies on the severities being numbered from 0 without gaps, with FATAL as the last one.
    for (int level = 0; level <= static_cast<int>(ConsoleMessageSeverity::FATAL); ++level)
        box.addItem(toSeverityName(static_cast<ConsoleMessageSeverity>(level)), level + 1);
}

QvConsoleView::QvConsoleView() : Component("Console View")
{
    for (auto* box : {&dialogLevelBox, &consoleLevelBox, &logFileLevelBox})
        prepareMessageLevelDropdown(*box);
    for (auto* label : {&dialogLevelLabel, &consoleLevelLabel, &logFileLevelLabel})
        label->setTextLeftMargin(8);
    for (auto* child : getTopRow())
        addAndMakeVisible(child);
    // With false, the viewport doesn't delete the list, which is a member of this view.
    viewport.setViewedComponent(&messageList, false);
    addAndMakeVisible(viewport);
}

std::array<juce::Component*, 6> QvConsoleView::getTopRow()
{
    return {&dialogLevelLabel, &dialogLevelBox,    &consoleLevelLabel,
            &consoleLevelBox,  &logFileLevelLabel, &logFileLevelBox};
}

void QvConsoleView::resized()
{
    auto area = getLocalBounds();
    auto row = area.removeFromTop(30);
    for (auto* child : getTopRow())
        child->setBounds(row.removeFromLeft(110));
    viewport.setBounds(area);
    // Only the width is set here, because the list derives its height from the number of messages.
    // Leaving room for the scroll bar avoids horizontal scrolling.
    messageList.setSize(getWidth() - viewport.getScrollBarThickness(), messageList.getHeight());
}

} // namespace Sampler
