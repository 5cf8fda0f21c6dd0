// The content of the dialog that shows an error message.

#pragma once

#include "QvFrontend/Console/WrappingLabel.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"

namespace Sampler
{

struct ConsoleMessage;

class QvMessageDialogView : public juce::Component
{
public:
    QvMessageDialogView();

    /// Also sets the name of this component to the severity of the message, for example "ERROR".
    void show(const ConsoleMessage& message);

    void paint(juce::Graphics& graphics) override;
    void resized() override;
    /// The Return key closes the dialog.
    bool keyPressed(const juce::KeyPress& key) override;

    DialogButton closeButton{"Close"};
    DialogButton messagesButton{"Messages"};

private:
    juce::String title;
    WrappingLabel body{"Body Label", 0};
    juce::TextEditor detail;
};

} // namespace Sampler
