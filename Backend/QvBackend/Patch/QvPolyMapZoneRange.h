// The zone of one articulation on the axis of a poly map.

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
    /// The middles of the neighbouring zones, where a crossfade begins and ends.
    std::uint8_t previousMid = 0;
    std::uint8_t nextMid = 127;
    bool isFirst = true;
    bool isLast = true;
    /// The position on the axis; -1 for an articulation that isn't on one.
    int index = -1;

    bool operator==(const QvPolyMapZoneRange&) const = default;
};

} // namespace Sampler
