// What the dialog of a message shows.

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

    /// It takes the name of the severity.
    void show(const ConsoleMessage& message);

    void paint(juce::Graphics& graphics) override;
    void resized() override;
    /// Return closes it.
    bool keyPressed(const juce::KeyPress& key) override;

    DialogButton closeButton{"Close"};
    DialogButton messagesButton{"Messages"};

private:
    juce::String title;
    WrappingLabel body{"Body Label", 0};
    juce::TextEditor detail;
};

} // namespace Sampler
