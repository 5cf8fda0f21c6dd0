// The list of the positions that are still missing.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvMissingFilesDialogueListBox : public juce::Component
{
public:
    /// Takes the height that they need.
    void setEntries(juce::StringArray newEntries);
    const juce::StringArray& getEntries() const { return entries; }

    void paint(juce::Graphics& graphics) override;

private:
    juce::StringArray entries;
};

} // namespace Sampler
