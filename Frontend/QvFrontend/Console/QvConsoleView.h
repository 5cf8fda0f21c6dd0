// The console page. It lists the messages of the player. Above the list, there are three settings for the lowest
// severity of messages: one for dialogs, one for the list, and one for the log file.

#pragma once

#include "QvFrontend/Console/QvConsoleMessageListWidget.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"

namespace Sampler
{

/// Adds one item for each severity. The item's ID is the value of the severity plus 1, because JUCE doesn't allow the
/// ID 0.
void prepareMessageLevelDropdown(juce::ComboBox& box);

class QvConsoleView : public juce::Component
{
public:
    QvConsoleView();

    void resized() override;

    QvComboBox dialogLevelBox{"Dialog Message Level Combobox"};
    QvComboBox consoleLevelBox{"Console Message Level Combobox"};
    QvComboBox logFileLevelBox{"Log File Message Level Combobox"};
    QvConsoleMessageListWidget messageList;

private:
    std::array<juce::Component*, 6> getTopRow();

    juce::Viewport viewport{"Messages Viewport"};
    QvLabel dialogLevelLabel{{}, "Dialog Level"};
    QvLabel consoleLevelLabel{{}, "Console Level"};
    QvLabel logFileLevelLabel{{}, "Log File Level"};
};

} // namespace Sampler
