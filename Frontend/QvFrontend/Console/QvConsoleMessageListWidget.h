// The messages of the console page, one below the other.

#pragma once

#include "QvFrontend/Console/QvConsoleMessageView.h"

#include <span>

namespace Sampler
{

class QvConsoleMessageListWidget : public juce::Component
{
public:
    /// The first at the top. It uses its rows again, and takes the height that they need.
    void showMessages(std::span<const ConsoleMessage> messages);

    /// Counted from the top.
    QvConsoleMessageView& getMessageView(std::size_t index) { return *rows.at(index); }

    void resized() override;

private:
    void resizeMessages(std::size_t count);
    void addMessage();

    std::vector<std::unique_ptr<QvConsoleMessageView>> rows;
};

} // namespace Sampler
