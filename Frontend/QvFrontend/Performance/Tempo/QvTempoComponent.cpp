/*
 * Places two buttons below a title bar. paint() draws the bar in the bounds of controllerEdit,
 * which isn't a child component and so doesn't paint itself. resized() therefore still has to set
 * these bounds.
 */
#include "QvFrontend/Performance/Tempo/QvTempoComponent.h"

namespace Sampler
{

QvTempoComponent::QvTempoComponent()
{
    lockToBeatButton.setToggleState(false, juce::dontSendNotification);
    addAndMakeVisible(lockToBeatButton);
    addAndMakeVisible(autoTempoButton);
}

void QvTempoComponent::paint(juce::Graphics& g)
{
    const auto bar = controllerEdit.getBounds();
    g.setColour(juce::Colour(ControllerNumberEdit::background));
    g.fillRect(bar);
    g.setColour(juce::Colour(0xfff0f0f0));
    g.setFont(QvLookAndFeel::getQvFont(QvFont::large).withHeight(0.8f * static_cast<float>(bar.getHeight())));
    g.drawFittedText("Tempo Sync", bar.withTrimmedLeft(10), juce::Justification::bottomLeft, 1, 1.0f);
    g.setColour(juce::Colour(0xff373737));
    g.fillRect(bar.withTop(bar.getBottom() - 1));
}

void QvTempoComponent::resized()
{
    // Divides the width into three columns with gaps of 6, and the buttons fill the first two. At
    // a width of 312, each is 100 wide, and the second starts at 106.
    const int buttonWidth = (getWidth() - 12) / 3;
    controllerEdit.setBounds(0, 0, getWidth(), ControllerNumberEdit::height);
    lockToBeatButton.setBounds(0, 50, buttonWidth, 20);
    autoTempoButton.setBounds(buttonWidth + 6, 50, buttonWidth, 20);
    tempoSlider.setBounds(controllerEdit.getBounds().withY(90));
}

} // namespace Sampler
