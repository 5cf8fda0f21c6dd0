#include "QvFrontend/Toolkit/Values/QvCurve.h"

namespace Sampler
{

QvCurve::QvCurve(int steps, int lowest, int highest)
    : curve(static_cast<std::size_t>(steps)), minimum(lowest), maximum(highest)
{
    for (int index = 0; index < steps; ++index)
        setValue(index, index);
}

void QvCurve::setValue(int index, int value)
{
    curve[static_cast<std::size_t>(index)] = static_cast<std::uint8_t>(std::clamp(value, minimum, maximum));
}

void QvCurve::setColour(ColourIds id, juce::Colour colour)
{
    if (id == backgroundColourId || id == barColourId)
        colours[id] = colour;
    repaint();
}

void QvCurve::mouseDown(const juce::MouseEvent& event)
{
    pointer = event.getPosition();
    if (!event.mods.isRightButtonDown())
        setColumnAt(pointer);
    else if (juce::isPositiveAndBelow(event.x, getWidth()))
    {
        gesture.emplace(event.position, event.position);
        setMouseCursor(juce::MouseCursor::CrosshairCursor);
    }
}

void QvCurve::mouseDrag(const juce::MouseEvent& event)
{
    const auto previous = std::exchange(pointer, event.getPosition());
    if (!event.mods.isRightButtonDown())
    {
        // If the pointer moves quickly, it skips columns. Fill them by drawing a line from the last position to the new
        // one. Then set the first and the last column exactly to the heights that the pointer had there.
        applyLine({previous.toFloat(), pointer.toFloat()}, false);
        setColumnAt(previous);
        setColumnAt(pointer);
    }
    else if (gesture)
        gesture->setEnd(event.position);
    repaint();
}

void QvCurve::mouseUp(const juce::MouseEvent& event)
{
    setMouseCursor(juce::MouseCursor::NormalCursor);
    if (const auto line = std::exchange(gesture, std::nullopt))
    {
        if (!line->isVertical())
            applyLine(*line, event.mods.isCommandDown());
        repaint();
    }
}

void QvCurve::paint(juce::Graphics& g)
{
    const auto height = static_cast<float>(getHeight());
    const auto drawColumns = [&](ColourIds colour, float edge)
    {
        g.setColour(colours[colour]);
        for (std::size_t index = 0; index < curve.size(); ++index)
        {
            const float x = static_cast<float>(index) * stepWidth;
            g.drawLine(x, height - curve[index] * valueHeight, x, edge);
        }
    };
    drawColumns(barColourId, height);
    drawColumns(backgroundColourId, 0.0f);

    if (gesture && gesture->getLength() > 0.0f)
    {
        const float extension = juce::ComponentPeer::getCurrentModifiersRealtime().isCommandDown() ? 1000.0f : 0.0f;
        g.setColour(juce::Colours::red);
        g.drawLine({gesture->getPointAlongLine(-extension), gesture->reversed().getPointAlongLine(-extension)});
    }
}

void QvCurve::resized()
{
    stepWidth = static_cast<float>(getWidth()) / static_cast<float>(getSteps());
    valueHeight = static_cast<float>(getHeight()) / static_cast<float>(maximum - minimum + 1);
}

int QvCurve::getValueAt(float y) const
{
    const auto highest = static_cast<float>(maximum);
    return static_cast<int>(std::clamp(highest - y / valueHeight, static_cast<float>(minimum), highest));
}

void QvCurve::setColumnAt(juce::Point<int> position)
{
    if (!juce::isPositiveAndBelow(position.x, getWidth()))
        return;
    const auto point = position.toFloat();
    setValue(std::min(getColumnAt(point.x), getSteps() - 1), getValueAt(point.y));
    repaint();
}

void QvCurve::applyLine(juce::Line<float> line, bool toAllColumns)
{
    if (line.getEndX() < line.getStartX())
        line = line.reversed();
    const auto left = line.getStart(), right = line.getEnd();
    const int first = toAllColumns ? 0 : std::max(0, getColumnAt(left.x));
    const int end = toAllColumns ? getSteps() : std::min(getSteps(), getColumnAt(right.x));
    for (int column = first; column < end; ++column)
    {
        const float x = static_cast<float>(column) * stepWidth;
        setValue(column, getValueAt(left.y + (right.y - left.y) * (x - left.x) / (right.x - left.x)));
    }
}

} // namespace Sampler
