#include "QvFrontend/Options/Devices/MidiInputSelectorComponentListBox.h"

namespace Sampler
{

using MidiInputList = QvAudioDeviceSelectorComponent::MidiInputSelectorComponentListBox;

MidiInputList::MidiInputSelectorComponentListBox(const juce::String& noItemsText)
    : SwitchListBox(noItemsText, {.background = juce::Colour(0xff1d1a1a),
                                  .text = QvLookAndFeel::getQvColour(QvColours::light),
                                  .on = QvLookAndFeel::getQvColour(QvColours::text),
                                  .off = QvLookAndFeel::getQvColour(QvColours::text).withAlpha(0.5f),
                                  .noItemsText = juce::Colours::grey})
{
}

void MidiInputList::setInputs(std::vector<MidiInputSwitch> newInputs)
{
    inputs = std::move(newInputs);
    showInputs();
}

void MidiInputList::flipEnablement(int row)
{
    const auto& input = inputs[static_cast<std::size_t>(row)];
    input.setEnabled(!input.isEnabled());
    showInputs();
}

void MidiInputList::showInputs()
{
    std::vector<Row> shown;
    for (const auto& input : inputs)
        shown.push_back({input.name, input.isEnabled()});
    setRows(std::move(shown));
}

} // namespace Sampler
