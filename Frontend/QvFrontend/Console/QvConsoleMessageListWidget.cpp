/*
 * Keeps one row view for each message and stacks the rows from top to bottom, changing the number
 * of rows before it fills them.
 */
#include "QvFrontend/Console/QvConsoleMessageListWidget.h"

#include "Backend/Console/ConsoleMessage.h"

namespace Sampler
{

void QvConsoleMessageListWidget::showMessages(std::span<const ConsoleMessage> messages)
{
    resizeMessages(messages.size());
    for (std::size_t index = 0; index < messages.size(); ++index)
        getMessageView(index).show(messages[index], juce::Colour(index % 2 == 0 ? 0xff212121 : 0xff424242));
}

void QvConsoleMessageListWidget::resizeMessages(std::size_t count)
{
    while (rows.size() < count)
        addMessage();
    // Only removes surplus rows. Growing here would add null pointers, so the loop above creates
    // the missing rows first.
    rows.resize(count);
    // A new height makes JUCE call resized(), which places the rows. For example, 100 messages
    // need 35000 pixels.
    setSize(getWidth(), QvConsoleMessageView::height * static_cast<int>(count));
}

void QvConsoleMessageListWidget::addMessage()
{
    addAndMakeVisible(*rows.emplace_back(std::make_unique<QvConsoleMessageView>()));
}

void QvConsoleMessageListWidget::resized()
{
    auto area = getLocalBounds();
    for (const auto& row : rows)
        row->setBounds(area.removeFromTop(QvConsoleMessageView::height));
}

} // namespace Sampler
