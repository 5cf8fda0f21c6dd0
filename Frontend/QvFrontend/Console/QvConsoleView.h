// The page that lists the messages, below the three thresholds.

#pragma once

#include "QvFrontend/Console/QvConsoleMessageListWidget.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"

namespace Sampler
{

/// Adds the severities, each with its number plus one as the id.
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
