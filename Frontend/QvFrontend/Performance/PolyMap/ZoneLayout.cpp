/*
 * Turns the value range of a zone into shapes: a wedge, a drag handle around its upper boundary,
 * and a label rectangle beside the circle. layOutZone() computes the angles first, then chooses
 * the side of the label, and finally shifts labels that would collide with the circle.
 */
#include "QvFrontend/Performance/PolyMap/ZoneLayout.h"

namespace Sampler
{
namespace
{

constexpr float labelHeight = 40, tickLength = 40.5f;

void placeLabelOnLeft(ZoneLayout& layout, int maximum)
{
    // Zones that end near the lower left get a lower label: a maximum of 10 moves it down by 24,
    // and from 25 on it isn't moved.
    const float drop = static_cast<float>(std::max(25 - maximum, 0)) * 1.6f;
    layout.label = {layout.end.x - tickLength, layout.end.y - labelHeight + drop, 40, labelHeight};
    layout.isLabelMoved = drop > 0;
}

/// Moves the label to the right if it would cover the circle. This happens at the last zones, which end at the lower
/// right of the circle.
void moveLabelAwayFromCircle(ZoneLayout& layout, juce::Point<float> start)
{
    auto& label = layout.label;
    for (; layout.wedge.contains(label.getPosition(), 1); label.translate(2, 0))
        layout.isLabelMoved = true;

    // For a zone whose outer corners are less than a label's height apart, the label goes fully to
    // the right of the end point.
    const juce::Rectangle span(start, layout.end);
    if (span.getHeight() < labelHeight && label.intersects(span))
    {
        label.setPosition(std::max(label.getX(), layout.end.x + tickLength), span.getY());
        layout.isLabelMoved = true;
    }
}

} // namespace

juce::Path makeWedge(juce::Point<float> centre, float radius, float startAngle, float endAngle)
{
    juce::Path wedge;
    wedge.addPieSegment(centre.x - radius, centre.y - radius, 2 * radius, 2 * radius, startAngle, endAngle, 0);
    return wedge;
}

ZoneLayout layOutZone(juce::Rectangle<float> area, int minimum, int maximum, const ZoneMeasures& measures)
{
    const auto centre = area.getCentre();
    const float radius = std::min(area.getWidth(), area.getHeight()) * measures.radiusFactor - 2;
    const float startAngle = getPolyMapAngle(minimum), boundaryAngle = getPolyMapAngle(maximum);
    // Leaves a gap of about two values before the next zone. The handle below uses the untrimmed
    // boundary, so it reaches about 3.6 values to each side.
    const float endAngle = boundaryAngle - (maximum != polyMapAxisEnd ? 0.08f : 0);

    ZoneLayout layout{.wedge = makeWedge(centre, radius, startAngle, endAngle),
                      .handle = makeWedge(centre, radius, boundaryAngle - 0.15f, boundaryAngle + 0.15f),
                      .end = centre.getPointOnCircumference(radius, endAngle),
                      .isLabelOnRight = maximum > 64};
    // The value 64 lies at about 6.30 radians, just past the top of the circle, so higher maxima
    // end in the right half.
    if (!layout.isLabelOnRight)
    {
        placeLabelOnLeft(layout, maximum);
        return layout;
    }

    const float left = layout.end.x + measures.labelInset;
    layout.label = {left, layout.end.y - labelHeight, measures.labelWidth.value_or(area.getRight() - left),
                    labelHeight};
    if (maximum > 102)
        moveLabelAwayFromCircle(layout, centre.getPointOnCircumference(radius, startAngle));
    return layout;
}

} // namespace Sampler
