/*
 * Draws a stepped slider as a base line, a thumb line and a row of labels, with the item index as
 * its value. setItems() sets the range, getSliderLayout() sets the margins of the track, and the
 * drawing code places each label over the position that the slider gives for its index.
 */
#include "QvFrontend/Performance/QvPerformanceSlider.h"

namespace Sampler
{
namespace
{

const juce::Colour otherStepColour(0xff676767);

void drawItem(juce::Graphics& g, const juce::String& text, juce::Rectangle<float> area)
{
    g.drawFittedText(text, area.toNearestInt(), juce::Justification::centred, 1);
}

} // namespace

QvPerformanceSlider::QvPerformanceSlider(const juce::StringArray& stepItems, float labelPoints, float thumbFraction,
                                         float labelTopInset, int trackMargin)
    : SelfStyled(LinearHorizontal, NoTextBox),
      fontHeight(labelPoints),
      thumbPart(thumbFraction),
      labelInset(labelTopInset),
      margin(trackMargin)
{
    setItems(stepItems);
}

void QvPerformanceSlider::setItems(const juce::StringArray& stepItems)
{
    items = stepItems;
    // Three items give the values 0, 1 and 2. A single item would give a range without length, so
    // drawLinearSlider() handles that case itself.
    if (items.size() > 1)
        setRange(0, items.size() - 1, 1);
    repaint();
}

juce::Slider::SliderLayout QvPerformanceSlider::getSliderLayout(juce::Slider&)
{
    return {{margin, 0, std::max(getWidth() - 2 * margin, 0), getHeight()}, {}};
}

void QvPerformanceSlider::drawLinearSlider(juce::Graphics& g, int x, int y, int width, int height, float thumbX, float,
                                           float, SliderStyle, juce::Slider&)
{
    auto track = juce::Rectangle(x, y, width, height).toFloat();
    // Cuts the label band off `track`, so the lines below use the remaining height.
    const auto band = track.removeFromTop(fontHeight).withTrimmedTop(labelInset);
    const bool hasOneItem = items.size() == 1;

    g.setColour(getQvColour(QvColours::light));
    const auto whole = getLocalBounds().toFloat();
    g.drawLine({whole.getBottomLeft(), whole.getBottomRight()}, 2);
    // With one item the range doesn't belong to the items, so the thumb stands in the middle.
    const float thumb = hasOneItem ? track.getCentreX() : thumbX;
    g.drawLine(thumb, track.getBottom() - thumbPart * track.getHeight(), thumb, track.getBottom(), 2);

    // Must come before drawStepLabel(), which measures its text with the current font.
    g.setFont(getFontOfPoints(fontHeight));
    if (hasOneItem)
        return drawItem(g, items[0], band.reduced(1, 0));
    for (int index = 0; index < items.size(); ++index)
        drawStepLabel(g, index, band);
}

void QvPerformanceSlider::drawStepLabel(juce::Graphics& g, int index, juce::Rectangle<float> band)
{
    const float width = g.getCurrentFont().getStringWidthFloat(items[index]) + 2;
    const float centred = getPositionOfValue(index) - width / 2;
    // Keeps the label one pixel inside the edges. In a slider 100 wide, a label 30 wide starts
    // between 1 and 69. If it is too wide for both limits, the right one wins.
    const float left = std::min(std::max(centred, 1.0f), static_cast<float>(getWidth() - 1) - width);
    g.setColour(index == static_cast<int>(getValue()) ? getQvColour(QvColours::light) : otherStepColour);
    drawItem(g, items[index], band.withX(left).withWidth(width));
}

} // namespace Sampler
