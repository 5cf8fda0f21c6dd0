#include "QvFrontend/ArticulationMap/Items/ChildItemComponent.h"

#include "QvBackend/Processing/Midi/MIDIUtils.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

namespace Sampler
{

juce::String getSwitchText(QvArticulationSwitchType type, int value)
{
    if (type == QvArticulationSwitchType::KEYSWITCH)
        return MIDIUtils::getNoteName(value);
    return juce::String(juce::int64{value} + (type == QvArticulationSwitchType::PC_SWITCH ? 1 : 0));
}

ChildItemComponent::ChildItemComponent(const std::shared_ptr<ChildItemState>& rowState, const juce::String& titleName)
    : MapItemComponent(rowState), titleLabel(titleName), childState(*rowState)
{
    switchLabel.setQvFont(QvFont::normal);
    titleLabel.setQvFont(QvFont::normal);
    // Centre the text, because other rows show a drop-down box with centred text in this place.
    switchLabel.setJustificationType(juce::Justification::centred);
    separatorLabel.setJustificationType(juce::Justification::centred);
    for (auto* label : {&switchLabel, &separatorLabel, &titleLabel})
        addLabel(*label);

    const auto& state = childState;
    follow({&state.title, &state.switchType, &state.switchValue, &state.midiChannel, &state.active, &state.visible,
            &state.selected},
           [this] { showState(); });
}

void ChildItemComponent::showState()
{
    const auto type = childState.switchType.get();
    const bool isChannel = type == QvArticulationSwitchType::MIDI_SWITCH;
    switchLabel.setText(getSwitchText(type, (isChannel ? childState.midiChannel : childState.switchValue).get()),
                        juce::dontSendNotification);
    titleLabel.setText(childState.title.get(), juce::dontSendNotification);
    for (auto* label : {&switchLabel, &separatorLabel, &titleLabel})
        label->setColour(juce::Label::textColourId, getTextColour());
    for (auto* label : {&separatorLabel, &titleLabel})
        label->setVisible(childState.visible.get());
    repaint();
}

void ChildItemComponent::paint(juce::Graphics& graphics)
{
    if (!childState.selected.get() || !childState.visible.get())
        return;
    graphics.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    graphics.fillEllipse(55, static_cast<float>(getHeight()) / 2 - 2.5f, 5, 5);
}

void ChildItemComponent::resized()
{
    auto row = getLocalBounds().withTrimmedLeft(15);
    switchLabel.setBounds(row.removeFromLeft(32));
    separatorLabel.setBounds(row.removeFromLeft(10));
    titleLabel.setBounds(row.withTrimmedLeft(6));
}

bool ChildItemComponent::keyPressed(const juce::KeyPress& key)
{
    if (!MapItemComponent::keyPressed(key))
        return false;
    // Give up the keyboard focus. Otherwise a held Delete key would also delete the next row.
    unfocusAllComponents();
    return true;
}

juce::PopupMenu ChildItemComponent::createContextMenu() const
{
    using enum ChildItemState::MenuItem;
    juce::PopupMenu items;
    items.addItem(purge, "Purge");
    items.addItem(duplicate, "Duplicate");
    items.addItem(transposeUp, "Transpose Up");
    items.addItem(transposeDown, "Transpose Down");
    items.addItem(keyRangeLowUp, "Key Range Low Up");
    items.addItem(keyRangeLowDown, "Key Range Low Down");
    items.addItem(keyRangeHighUp, "Key Range High Up");
    items.addItem(keyRangeHighDown, "Key Range High Down");
    items.addSeparator();
    items.addItem(remove, "Remove");
    return items;
}

juce::Image ChildItemComponent::createDragImage()
{
    return makeDragLabelImage(titleLabel.getText());
}

} // namespace Sampler
