#include "QvFrontend/Toolkit/Values/QvKnobWidget.h"

namespace Sampler
{
namespace
{

constexpr int knobWidth = 93, knobHeight = 78, sliderHeight = 72;

void drawArc(juce::Graphics& g, juce::Point<float> centre, float radius, float from, float to, float thickness)
{
    juce::Path arc;
    arc.addCentredArc(centre.x, centre.y, radius, radius, 0.0f, from - 0.01f, to, true);
    g.strokePath(arc, juce::PathStrokeType(thickness));
}

/// Draws a line from the rim of the knob to this radius.
void drawTick(juce::Graphics& g, juce::Point<float> centre, float angle, float radius)
{
    g.drawLine({centre.getPointOnCircumference(25.0f, angle), centre.getPointOnCircumference(radius, angle)});
}

/// Returns the number without a trailing ".0". Examples: "-180", "0.5"
juce::String toText(double number)
{
    const juce::String text(number);
    return text.endsWith(".0") ? text.dropLastCharacters(2) : text;
}

} // namespace

QvKnobWidget::QvKnobWidget(const juce::String& caption, const juce::String& unit, double skew, double minimum,
                           double maximum, double interval)
    : name(caption), suffix(unit)
{
    slider.setRange(minimum, maximum, interval);
    slider.setSkewFactor(skew);
    slider.setLookAndFeel(&getOwnLook());
    slider.onValueChange = [this] { notifyListeners(); };
    slider.setSize(knobWidth, sliderHeight);
    addAndMakeVisible(slider);
    setSize(knobWidth, knobHeight);
}

void QvKnobWidget::paintOverChildren(juce::Graphics& g)
{
    g.setColour(juce::Colour(0xfff0f0f0));
    g.setFont(getQvFont(QvFont::normal));
    g.drawText(name, 0, std::min(66, getHeight() - 16), knobWidth, 20, juce::Justification::centred, false);
}

void QvKnobWidget::drawRotarySlider(juce::Graphics& g, int x, int y, int width, int height, float proportion,
                                    float startAngle, float endAngle, juce::Slider&)
{
    const auto centre = juce::Rectangle(x, y, width, height).toFloat().getCentre().translated(0.0f, 1.5f);
    const float start = startAngle + 0.07f, end = endAngle - 0.07f;
    const float angle = start + proportion * (end - start);

    g.setColour(juce::Colour(0xff594e3f));
    drawArc(g, centre, 22.0f, start, angle, 5.0f);
    g.setColour(juce::Colours::white);
    drawTick(g, centre, angle, 12.5f);
    drawScale(g, centre, start, end);
    g.setColour(juce::Colours::white);
    g.drawEllipse(juce::Rectangle(38.0f, 38.0f).withCentre(centre), 1.0f);
}

void QvKnobWidget::drawScale(juce::Graphics& g, juce::Point<float> centre, float startAngle, float endAngle)
{
    const auto zeroProportion = static_cast<float>(slider.valueToProportionOfLength(slider.getRange().clipValue(0.0)));
    const float zeroAngle = startAngle + zeroProportion * (endAngle - startAngle);
    const auto raised = centre.translated(0.0f, -0.5f);

    g.setColour(juce::Colour(0xff9a9a9a));
    drawArc(g, centre, 24.5f, startAngle, endAngle, 1.0f);
    drawTick(g, raised, startAngle, 28.5f);
    drawTick(g, raised, endAngle, 28.5f);
    drawTick(g, centre, zeroAngle, 19.5f);

    // Next to the ring, there is only room for about five small characters. Longer texts are squeezed.
    const auto drawLabel = [&](const juce::String& text, float angle)
    {
        const auto anchor = centre.getPointOnCircumference(30.0f, angle);
        const auto row = juce::Rectangle<float>(knobWidth, 12.0f).withY(anchor.y - 6.0f);
        const bool isLeft = anchor.x < centre.x;
        g.drawFittedText(text, (isLeft ? row.withRight(anchor.x - 1.0f) : row.withLeft(anchor.x + 1.0f)).toNearestInt(),
                         isLeft ? juce::Justification::centredRight : juce::Justification::centredLeft, 1, 0.5f);
    };
    g.setFont(getFontOfPoints(10.5f));
    drawLabel(suffix == "dB" ? juce::String::charToString(U'\u221e') : toText(slider.getMinimum()) + suffix,
              startAngle);
    drawLabel((slider.getMaximum() > 0.0 ? "+" : "") + toText(slider.getMaximum()) + suffix, endAngle);
    if (zeroProportion > 0.0f && zeroProportion < 1.0f)
        drawLabel("0" + suffix, zeroAngle);
}

} // namespace Sampler
