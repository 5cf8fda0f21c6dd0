#include "QvFrontend/Options/ControllerMap/QvControllerMapEntry.h"

namespace Sampler
{

QvControllerMapEntry::QvControllerMapEntry()
{
    inControllerEdit.setTitleJustification(juce::Justification::centredLeft);
    addAndMakeVisible(inControllerEdit);
    for (auto* button : {&curveButton, &learnButton})
    {
        button->setToggleState(false, juce::dontSendNotification);
        button->setSize(45, 12);
        addAndMakeVisible(button);
    }
}

void QvControllerMapEntry::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::row));
}

void QvControllerMapEntry::paintOverChildren(juce::Graphics& g)
{
    g.setColour(juce::Colour(0xff373737));
    g.fillRect(getLocalBounds().removeFromBottom(1));
}

void QvControllerMapEntry::resized()
{
    inControllerEdit.setBounds(getLocalBounds().withTrimmedRight(110));
    inControllerEdit.setValueLabelPosition(inControllerEdit.getWidth() - 50, 3);
    curveButton.setCentrePosition(getWidth() - 80, getHeight() / 2);
    learnButton.setCentrePosition(getWidth() - 30, getHeight() / 2);
}

} // namespace Sampler
