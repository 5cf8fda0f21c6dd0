#include "QvFrontend/Options/Directories/DeleteConfirmationComponent.h"

namespace Sampler
{

DeleteConfirmationComponent::DeleteConfirmationComponent()
    : DirectoryDialog("Delete Directory", {"There are Instruments / Collections stored within the directory,",
                                           "you're planning to delete!"})
{
    deleteAllBox.onClick = [this] { moveTargetBox.setEnabled(!deleteAllBox.getToggleState()); };
    deleteAllBox.setBounds(16, 155, 24, 20);
    addAndMakeVisible(deleteAllBox);

    moveTargetBox.setLookAndFeel(&moveTargetBox.getOwnLook());
    moveTargetBox.setTextWhenNothingSelected("Choose Directory");
    moveTargetBox.setTextWhenNoChoicesAvailable("(no choices)");
    moveTargetBox.setBounds(148, 89, 211, 24);
    addAndMakeVisible(moveTargetBox);
}

void DeleteConfirmationComponent::initialise(int index, const juce::StringArray& choices)
{
    rowIndex = index;
    moveTargetBox.clear(juce::dontSendNotification);
    moveTargetBox.addItemList(choices, 1);
    moveTargetBox.setSelectedItemIndex(0, juce::dontSendNotification);
}

void DeleteConfirmationComponent::answer(bool confirmed)
{
    listeners.callChecked(BailOutChecker(this), [&, target = moveTargetBox.getText()](Listener& listener)
                          { listener.confirmation(this, confirmed, rowIndex, target, false); });
}

void DeleteConfirmationComponent::paint(juce::Graphics& g)
{
    DirectoryDialog::paint(g);
    drawHeading(g, "Move content to", 20, 94);
    drawHeading(g, "OR", 19, 127);
    drawRemark(g, "Delete all containing Instruments / Collections", 47, 161);
}

} // namespace Sampler
