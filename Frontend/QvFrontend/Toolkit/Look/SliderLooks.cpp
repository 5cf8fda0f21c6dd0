#include "QvFrontend/Toolkit/Look/SliderLooks.h"

namespace Sampler
{

void QvLinearSliderLF::drawLinearSlider(juce::Graphics& graphics, int x, int y, int width, int height, float position,
                                        float, float, juce::Slider::SliderStyle, juce::Slider&)
{
    graphics.setColour(getQvColour(QvColours::widget));
    graphics.fillRect(x, y, width, height);
    graphics.setColour(getQvColour(QvColours::light));
    graphics.fillRect(x, y + height - 1, width, 1);
    if (height >= 1)
        graphics.fillRect(static_cast<int>(position), 0, 1, height);
}

void QvRotarySlider::drawRotarySlider(juce::Graphics& graphics, int x, int y, int width, int height, float proportion,
                                      float startAngle, float endAngle, juce::Slider&)
{
    const int diameter = std::min(width, height) - 2;
    const auto disc = juce::Rectangle(x + 1, y + 1, diameter, diameter).toFloat();
    graphics.setColour(juce::Colour(0xff3c3c3c));
    graphics.fillEllipse(disc);
    graphics.setColour(juce::Colour(0xffbdbdbd));
    graphics.drawEllipse(disc, 1);

    const float radius = disc.getWidth() / 2;
    const auto centre = juce::Rectangle(x, y, width, height).toFloat().getCentre().translated(0, 1.5f);
    const float angle = startAngle + proportion * (endAngle - startAngle);
    juce::Path arc;
    arc.addCentredArc(centre.x, centre.y, radius - 3, radius - 3, 0, startAngle, angle, true);
    graphics.setColour(juce::Colour(0xff594e3f));
    graphics.strokePath(arc, juce::PathStrokeType(4));

    graphics.setColour(getQvColour(QvColours::light));
    graphics.drawLine(
        {centre.getPointOnCircumference(radius, angle), centre.getPointOnCircumference(radius - 13.5f, angle)}, 1);
}

} // namespace Sampler
