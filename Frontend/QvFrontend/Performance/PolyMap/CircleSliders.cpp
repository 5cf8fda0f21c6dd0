/*
 * Draws the rotary sliders of the poly-map circle and decides which points of them react to the
 * mouse. For a zone, layOutZone() supplies the geometry both to the drawing code and to hitTest(),
 * but with different measures. For the dynamics slider, both sides build a DynamicsArc from the
 * current bounds and value, so the handle reacts where it is drawn. A zone takes its shape from
 * setSpan() and not from the range of the slider.
 */
#include "QvFrontend/Performance/PolyMap/CircleSliders.h"

#include "QvFrontend/Performance/PolyMap/ZoneLayout.h"

namespace Sampler
{
namespace
{

const juce::Colour outlineColour(0xffdadada), disabledColour(0x80808080);
// Relative to the point on which placePill() puts the handle, so x runs from -22 to 36 and y from
// -8 to 7.
const juce::Rectangle<float> pill(-22, -8, 58, 15);

juce::PathStrokeType getThinStroke(int width, int height)
{
    // The stroke grows with the shorter side up to a thickness of 1. A side of 20 gives 9 * 0.1 =
    // 0.9, and a side of 100 gives 45, which is limited to 10, and so 1.
    return juce::PathStrokeType(std::min(static_cast<float>(std::min(width, height)) * 0.45f, 10.0f) * 0.1f);
}

void drawWedge(juce::Graphics& g, const juce::Path& wedge, const juce::Slider& slider, juce::Colour whileDisabled)
{
    const auto fill = slider.findColour(juce::Slider::rotarySliderFillColourId);
    g.setColour(!slider.isEnabled() ? whileDisabled : slider.isMouseOverOrDragging() ? fill.brighter(0.1f) : fill);
    g.fillPath(wedge);
    g.setColour(outlineColour);
    g.strokePath(wedge, getThinStroke(slider.getWidth(), slider.getHeight()));
}

/// Returns the line from the end of a zone to the usual place of its label. If the label was moved, adds a second line
/// that leads to its new place.
juce::Path makeLabelLines(const ZoneLayout& layout)
{
    const auto [x, y] = layout.end;
    const float side = layout.isLabelOnRight ? 1 : -1;
    juce::Path lines;
    lines.startNewSubPath(x + side * 0.5f, y);
    lines.lineTo(x + side * 40.5f, y);
    if (layout.isLabelMoved)
    {
        // On the right, the second line starts at the far end of the first one, on the left at its
        // near end. If the zone ends at x = 100, the corner is at 140.5 or at 99.5.
        const float corner = layout.isLabelOnRight ? x + 40.5f : x - 0.5f;
        lines.startNewSubPath(corner, y);
        lines.lineTo(corner, layout.label.getBottom());
        lines.lineTo(layout.isLabelOnRight ? layout.label.getX() + 40 : x - 50.5f, layout.label.getBottom());
    }
    return lines;
}

void drawZoneLabel(juce::Graphics& g, const ZoneLayout& layout, const juce::Slider& zone)
{
    // The text may be wider than the label of the layout. It can use the space up to the right
    // edge of the slider, or on the left the space from 10 to just before the end of the zone.
    const auto box = layout.isLabelOnRight ? layout.label.withRight(static_cast<float>(zone.getWidth()))
                                           : layout.label.withX(10).withRight(layout.end.x - 10.5f);
    g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    g.setFont(QvLookAndFeel::getQvFont(QvFont::normal));
    g.drawFittedText(zone.getName(), box.toNearestInt(),
                     layout.isLabelOnRight ? juce::Justification::bottomLeft : juce::Justification::bottomRight, 2, 1);
    g.strokePath(makeLabelLines(layout), getThinStroke(zone.getWidth(), zone.getHeight()));
}

struct DynamicsArc
{
    explicit DynamicsArc(juce::Slider& slider)
        : centre(slider.getLocalBounds().toFloat().getCentre()),
          radius(0.4f * static_cast<float>(slider.getHeight()) - 2),
          startAngle(slider.getRotaryParameters().startAngleRadians),
          endAngle(slider.getRotaryParameters().endAngleRadians),
          angle(
              std::lerp(startAngle, endAngle, static_cast<float>(slider.valueToProportionOfLength(slider.getValue()))))
    {
    }

    juce::Path between(float from, float to) const
    {
        juce::Path arc;
        arc.addCentredArc(centre.x, centre.y, radius, radius, 0, from, to, true);
        return arc;
    }

    // Returns the point at the angle of the current value, `outwards` pixels outside the arc. Zero
    // is on the arc itself.
    juce::Point<float> atValue(float outwards) const
    {
        return centre.getPointOnCircumference(radius + outwards, angle);
    }
    // Rotates the pill about its own origin before moving it, so its top edge faces away from the
    // centre at every angle.
    juce::AffineTransform placePill() const { return juce::AffineTransform::rotation(angle).translated(atValue(20)); }

    const juce::Point<float> centre;
    // The initialiser of `angle` reads startAngle and endAngle. Members are initialised in the
    // order of their declaration, so `angle` must stay behind them.
    const float radius, startAngle, endAngle, angle;
};

} // namespace

// The range is always at least one step long, even if the span is empty. For example, (40, 40)
// gives the range 40 to 41 but leaves both ends of the span at 40. An end before the start also
// gives an empty span: (60, 50) is stored as 60 to 60.
void CustomSlider::setSpan(int from, int to)
{
    spanStart = from;
    spanEnd = std::max(from, to);
    const int rangeEnd = std::max(from + 1, to);
    setRange(from, rangeEnd, 1);
    setRotaryParameters(getPolyMapAngle(from), getPolyMapAngle(rangeEnd), true);
    // Different spans can lead to the same range, such as (40, 40) and (40, 41), so the base class
    // may not notice the change.
    repaint();
}

bool CustomSlider::hitTest(int x, int y)
{
    const auto point = juce::Point(x, y).toFloat();
    const auto layout = layOutZone(getLocalBounds().toFloat(), spanStart, spanEnd, zoneMeasuresForMouse);
    // Where this returns false, the mouse event goes to a component behind this one.
    return layout.handle.contains(point, 1) || layout.label.contains(point);
}

bool CustomDynamicSlider::hitTest(int x, int y)
{
    constexpr float reach = 8;
    const auto point = juce::Point(x, y).toFloat();
    const DynamicsArc arc(*this);
    juce::Point<float> nearest;
    arc.between(arc.startAngle, arc.endAngle).getNearestPoint(point, nearest);
    // Instead of rotating the pill, move the point back into its coordinates, where a plain
    // rectangle test is enough.
    return point.getDistanceFrom(nearest) <= reach || pill.contains(point.transformedBy(arc.placePill().inverted()));
}

void CenterPieceSliderLookAndFeel::drawRotarySlider(juce::Graphics& g, int x, int y, int width, int height, float,
                                                    float, float, juce::Slider& slider)
{
    // The cast isn't checked, so this look and feel may be set only on a CustomSlider.
    const auto& zone = static_cast<const CustomSlider&>(slider);
    const auto layout = layOutZone(juce::Rectangle(x, y, width, height).toFloat(), zone.getFrom(), zone.getTo(),
                                   zoneMeasuresForDrawing);
    if (zone.isEnabled())
        drawZoneLabel(g, layout, zone);
    drawWedge(g, layout.wedge, zone, disabledColour);
}

void CenterPieceVisualizerSliderLookAndFeel::drawRotarySlider(juce::Graphics& g, int x, int y, int width, int height,
                                                              float position, float startAngle, float endAngle,
                                                              juce::Slider& slider)
{
    const auto centre = juce::Rectangle(x, y, width, height).toFloat().getCentre();
    const auto radius = static_cast<float>(std::min(width, height) / 2 - 2);
    // The wedge grows from the start angle in proportion to the value. The empty colour is
    // transparent, so a disabled slider shows only the outline.
    drawWedge(g, makeWedge(centre, radius, startAngle, std::lerp(startAngle, endAngle, position)), slider, {});
}

void CenterPieceDynamicSliderLookAndFeel::drawRotarySlider(juce::Graphics& g, int, int, int, int, float, float, float,
                                                           juce::Slider& slider)
{
    const DynamicsArc arc(slider);
    const juce::PathStrokeType stroke(2);
    g.setColour(getQvColour(QvColours::divider));
    g.strokePath(arc.between(arc.angle, arc.endAngle), stroke);

    g.setColour(getQvColour(QvColours::light));
    if (slider.isEnabled())
    {
        g.strokePath(arc.between(arc.startAngle, arc.angle), stroke);
        // The line stops at 12 because the inner edge of the pill is at 20 - 7 = 13 pixels outside
        // the arc.
        g.drawLine({arc.atValue(0), arc.atValue(12)});
    }

    // Restores the graphics context at the end of the function, so the rotation doesn't affect
    // what is drawn afterwards.
    const juce::Graphics::ScopedSaveState unrotated(g);
    g.addTransform(arc.placePill());
    g.setFont(getQvFont(QvFont::small));
    g.drawText("Dynamic", pill, juce::Justification::centred);
    g.drawRoundedRectangle(pill, 10, 1);
}

} // namespace Sampler
