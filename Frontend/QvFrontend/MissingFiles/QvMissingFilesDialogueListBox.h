// The list of microphone positions that are still missing.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvMissingFilesDialogueListBox : public juce::Component
{
public:
    /// Shows these entries, and adapts the height of the list to their number.
    void setEntries(juce::StringArray newEntries);
    const juce::StringArray& getEntries() const { return entries; }

    void paint(juce::Graphics& graphics) override;

private:
    juce::StringArray entries;
};

} // namespace Sampler
