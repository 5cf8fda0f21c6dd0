// Calculates the positions of a zone and its label in the poly-map circle (QvPolyMapView).

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

namespace Sampler
{

inline constexpr int polyMapAxisEnd = 127;

/// Returns the angle of a value from 0 to 127, in radians clockwise from the top. The value 0 is at the lower left, and
/// 127 is at the lower right.
constexpr float getPolyMapAngle(int value)
{
    return 3.67f + 5.22f / polyMapAxisEnd * static_cast<float>(value);
}

/// The sizes for layOutZone(). Drawing a zone and finding the zone under the mouse need different sizes.
struct ZoneMeasures
{
    /// The radius of the circle, divided by the shorter side of the area.
    float radiusFactor;
    /// The distance between the end of the zone and its label, and the width of the label. Both are only used for
    /// labels on the right side. If `labelWidth` is empty, the label extends to the edge of the area.
    float labelInset;
    std::optional<float> labelWidth;
};

inline constexpr ZoneMeasures zoneMeasuresForDrawing{0.27f, 10.5f, std::nullopt};
inline constexpr ZoneMeasures zoneMeasuresForMouse{0.32f, 2.5f, 45.0f};

struct ZoneLayout
{
    juce::Path wedge;
    /// A narrow wedge around the boundary to the next zone. The user can drag it.
    juce::Path handle;
    /// The outer corner of the wedge at the highest value of the zone.
    juce::Point<float> end;
    bool isLabelOnRight = false;
    juce::Rectangle<float> label;
    /// True if the label was moved because it would have covered the circle. A line then connects the label with its
    /// zone.
    bool isLabelMoved = false;
};

/// Returns the layout of a zone from `minimum` to `maximum`. Both values are between 0 and 127.
ZoneLayout layOutZone(juce::Rectangle<float> area, int minimum, int maximum, const ZoneMeasures& measures);

juce::Path makeWedge(juce::Point<float> centre, float radius, float startAngle, float endAngle);

} // namespace Sampler
