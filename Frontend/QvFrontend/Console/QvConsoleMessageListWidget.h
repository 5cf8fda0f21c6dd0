// Shows the errors, warnings and other messages that the player has reported.

#pragma once

#include "QvFrontend/Console/QvConsoleMessageView.h"

#include <span>

namespace Sampler
{

class QvConsoleMessageListWidget : public juce::Component
{
public:
    /// Shows these messages from top to bottom, and adapts the height of the list. Reuses the existing rows.
    void showMessages(std::span<const ConsoleMessage> messages);

    QvConsoleMessageView& getMessageView(std::size_t index) { return *rows.at(index); }

    void resized() override;

private:
    void resizeMessages(std::size_t count);
    void addMessage();

    std::vector<std::unique_ptr<QvConsoleMessageView>> rows;
};

} // namespace Sampler
