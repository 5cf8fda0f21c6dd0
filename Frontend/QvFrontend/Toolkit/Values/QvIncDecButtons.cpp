#include "QvFrontend/Toolkit/Values/QvIncDecButtons.h"

#include "QvFrontend/Toolkit/Images/Assets.h"

#include <sstream>

namespace Sampler
{

QvIncDecButtons::QvIncDecButtons(juce::Colour background, int lowest, int highest)
    : DraggableComponent(DragDirection::Vertical), backgroundColour(background), minValue(lowest), maxValue(highest)
{
    const auto light = QvLookAndFeel::getQvColour(QvColours::light);
    increaseButton.setImages(Assets::createDrawable(Asset::triangle_arrow_up, light).get());
    decreaseButton.setImages(Assets::createDrawable(Asset::triangle_arrow_down, light).get());
    increaseButton.onClick = [this] { increaseValue(); };
    decreaseButton.onClick = [this] { decreaseValue(); };

    valueLabel.setColour(juce::Label::backgroundColourId, background);
    valueLabel.setColour(juce::Label::backgroundWhenEditingColourId, background);
    valueLabel.setEditable(false, true, true);
    valueLabel.onTextChange = [this] { readLabel(); };

    for (auto* child : std::initializer_list<juce::Component*>{&valueLabel, &increaseButton, &decreaseButton})
    {
        addAndMakeVisible(child);
        child->addMouseListener(this, false);
    }
    setValue(lowest);
}

void QvIncDecButtons::setValue(int newValue)
{
    value = limit(newValue);
    updateLabelText();
}

void QvIncDecButtons::increaseValue()
{
    if (value < maxValue)
        changeValue(value + 1);
}

void QvIncDecButtons::decreaseValue()
{
    if (value > minValue)
        changeValue(value - 1);
}

void QvIncDecButtons::resized()
{
    constexpr int arrowWidth = 6, gap = 2;
    auto area = getLocalBounds();
    auto arrows = area.removeFromRight(arrowWidth);
    valueLabel.setBounds(area);
    increaseButton.setBounds(arrows.removeFromTop(getHeight() / 2).reduced(0, gap));
    decreaseButton.setBounds(arrows.removeFromBottom(getHeight() / 2).reduced(0, gap));
}

void QvIncDecButtons::changeValue(int newValue)
{
    setValue(newValue);
    listeners.callChecked(BailOutChecker(this),
                          [this](Listener& listener) { listener.onIncDecValueChanged(*this, value); });
}

void QvIncDecButtons::readLabel()
{
    int typed = 0;
    if (std::istringstream(valueLabel.getText().toStdString()) >> typed)
        changeValue(typed);
    else
        updateLabelText();
}

} // namespace Sampler
