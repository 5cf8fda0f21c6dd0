// The list in which the user switches MIDI inputs on and off.

#pragma once

#include "QvBackend/Devices/MidiInputSwitch.h"
#include "QvFrontend/Options/Devices/QvAudioDeviceSelectorComponent.h"
#include "QvFrontend/Options/Devices/SwitchListBox.h"

namespace Sampler
{

class QvAudioDeviceSelectorComponent::MidiInputSelectorComponentListBox : public SwitchListBox
{
public:
    explicit MidiInputSelectorComponentListBox(const juce::String& noItemsText);

    void setInputs(std::vector<MidiInputSwitch> newInputs);

private:
    void flipEnablement(int row) override;
    /// A double click first causes two normal clicks, which cancel each other out. So switch the row once more.
    void listBoxItemDoubleClicked(int row, const juce::MouseEvent&) override { switchRow(row); }
    void showInputs();

    std::vector<MidiInputSwitch> inputs;
};

} // namespace Sampler
