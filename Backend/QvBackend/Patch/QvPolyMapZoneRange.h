// A poly map combines several articulations. Each of them plays in its own zone, which is a range of the velocity or of
// a controller.

#pragma once

#include <cstdint>

namespace Sampler
{

enum class QvPolyMapPerformanceMode
{
    SWITCH,
    XFADE
};

enum class QvPolyMapTrackingType
{
    VELOCITY = 1,
    CC,
    INTERVAL,
    SPEED
};

struct QvPolyMapZoneRange
{
    QvPolyMapPerformanceMode performanceMode = QvPolyMapPerformanceMode::SWITCH;
    QvPolyMapTrackingType trackingType = QvPolyMapTrackingType::VELOCITY;
    int from = -1;
    std::uint8_t to = 127;
    std::uint8_t mid = 63;
    /// The middles of the neighbouring zones. The crossfades begin and end there.
    std::uint8_t previousMid = 0;
    std::uint8_t nextMid = 127;
    bool isFirst = true;
    bool isLast = true;
    /// The index of the zone in the poly map, or -1 if the articulation isn't in a poly map.
    int index = -1;

    bool operator==(const QvPolyMapZoneRange&) const = default;
};

} // namespace Sampler
