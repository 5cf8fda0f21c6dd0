#include "QvFrontend/ArticulationOptions/QvPolyMapPresetOptionsView.h"

namespace Sampler
{

namespace
{

constexpr int titleHeight = 33;

} // namespace

QvPolyMapPresetOptionsView::QvPolyMapPresetOptionsView() : Component("PolyMapPresetOptions")
{
    for (auto* button : {&velocityButton, &ccButton, &xfadeButton})
    {
        button->setSize(69, 21);
        addAndMakeVisible(button);
    }
    for (auto* button : {&velocityButton, &ccButton})
        button->setRadioGroupId(2346, juce::dontSendNotification);
}

void QvPolyMapPresetOptionsView::setTitle(const juce::String& newTitle)
{
    title = newTitle;
    repaint();
}

void QvPolyMapPresetOptionsView::paint(juce::Graphics& g)
{
    auto area = getLocalBounds();
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::raised));
    g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    g.setFont(QvLookAndFeel::getQvFont(QvFont::heading));
    g.drawText(title, area.removeFromTop(titleHeight), juce::Justification::centred);
    g.setColour(QvLookAndFeel::getQvColour(QvColours::row));
    g.fillRect(area);
}

void QvPolyMapPresetOptionsView::resized()
{
    const int quarter = getWidth() / 4, third = (getHeight() - titleHeight) / 3;
    velocityButton.setCentrePosition(quarter, titleHeight + third);
    ccButton.setCentrePosition(3 * quarter, titleHeight + third);
    xfadeButton.setCentrePosition(getWidth() / 2, titleHeight + 2 * third);
}

} // namespace Sampler
