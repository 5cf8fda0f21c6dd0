// Where a zone of the poly-map circle and its label lie.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

namespace Sampler
{

inline constexpr int polyMapAxisEnd = 127;

/// Clockwise from the top, in radians. The axis runs from the lower left to the lower right.
constexpr float getPolyMapAngle(int value)
{
    return 3.67f + 5.22f / polyMapAxisEnd * static_cast<float>(value);
}

/// A zone answers to the pointer in other places than it is drawn in.
struct ZoneMeasures
{
    /// Of the smaller side of the area.
    float radiusFactor;
    /// Of a label on the right: from the zone's end, and its width. Without one it reaches the area's edge.
    float labelInset;
    std::optional<float> labelWidth;
};

inline constexpr ZoneMeasures drawnZone{0.27f, 10.5f, std::nullopt};
inline constexpr ZoneMeasures touchedZone{0.32f, 2.5f, 45.0f};

struct ZoneLayout
{
    juce::Path wedge;
    /// A narrow wedge around the boundary to the next zone.
    juce::Path handle;
    /// Where the wedge's arc ends.
    juce::Point<float> end;
    bool isLabelOnRight = false;
    juce::Rectangle<float> label;
    /// It had to make way for the circle, and needs a line that leads to it.
    bool isLabelMoved = false;
};

/// For the zone between those two values of the axis.
ZoneLayout layOutZone(juce::Rectangle<float> area, int minimum, int maximum, const ZoneMeasures& measures);

juce::Path makeWedge(juce::Point<float> centre, float radius, float startAngle, float endAngle);

} // namespace Sampler
