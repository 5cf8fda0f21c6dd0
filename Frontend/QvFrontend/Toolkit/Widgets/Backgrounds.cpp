#include "QvFrontend/Toolkit/Widgets/Backgrounds.h"

#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

void QvColouredComponent::setColour(juce::Colour newColour)
{
    colour = newColour;
    repaint();
}

void QvColouredComponent::paint(juce::Graphics& graphics)
{
    graphics.fillAll(colour);
}

QvLinearGradientComponent::QvLinearGradientComponent(juce::Colour left, juce::Colour middle, juce::Colour right)
    : leftColour(left), middleColour(middle), rightColour(right)
{
}

void QvLinearGradientComponent::paint(juce::Graphics& graphics)
{
    auto gradient = juce::ColourGradient::horizontal(leftColour, 0, rightColour, static_cast<float>(getWidth()));
    gradient.addColour(1.0 / 3, middleColour);
    gradient.addColour(2.0 / 3, rightColour);
    graphics.setGradientFill(gradient);
    graphics.fillAll();
}

QvBackgroundPictureGradientComponent::QvBackgroundPictureGradientComponent()
    : backgroundImage(Assets::getImage(Asset::qv_background))
{
}

void QvBackgroundPictureGradientComponent::paint(juce::Graphics& graphics)
{
    graphics.setOpacity(1);
    graphics.drawImage(backgroundImage, getLocalBounds().toFloat(),
                       juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
}

} // namespace Sampler
