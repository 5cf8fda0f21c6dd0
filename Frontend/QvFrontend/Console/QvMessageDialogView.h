// What the dialog of a message shows.

#pragma once

#include "QvFrontend/Console/WrappingLabel.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

struct ConsoleMessage;

class QvMessageDialogView : public juce::Component
{
public:
    QvMessageDialogView();

    /// It takes the name of the severity.
    void show(const ConsoleMessage& message);

    void paint(juce::Graphics& graphics) override;
    void resized() override;

    QvRoundedCornerButton closeButton{"Close", "Close", false, 11, 0, true};
    QvRoundedCornerButton messagesButton{"Messages", "Messages", false, 11, 0, true};

private:
    juce::String title;
    WrappingLabel body{"Body Label", 0};
    juce::TextEditor detail;
};

} // namespace Sampler
