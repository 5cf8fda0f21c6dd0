/*
 * Converts poly map settings to and from their names. Tracking types are read by comparing with
 * the written names, so both directions stay in step.
 */
#include "QvBackend/ModelTree/QvPolyMapNames.h"

namespace Sampler
{

QvPolyMapTrackingType fromPolyMapTrackingTypeName(std::string_view name)
{
    using enum QvPolyMapTrackingType;
    // VELOCITY isn't tried, because it is the result anyway when nothing matches, as with "Speed".
    for (const auto type : {CC, INTERVAL, SPEED})
        if (name == toPolyMapTrackingTypeName(type))
            return type;
    return VELOCITY;
}

std::string toPolyMapTrackingTypeName(QvPolyMapTrackingType type)
{
    switch (type)
    {
    case QvPolyMapTrackingType::CC: return "CC";
    case QvPolyMapTrackingType::INTERVAL: return "INTERVAL";
    case QvPolyMapTrackingType::SPEED: return "SPEED";
    default: return "VELOCITY";
    }
}

QvPolyMapPerformanceMode fromPolyMapPerformanceModeName(std::string_view name)
{
    // The comparison is exact, so "xfade" gives SWITCH.
    return name == "XFADE" ? QvPolyMapPerformanceMode::XFADE : QvPolyMapPerformanceMode::SWITCH;
}

std::string toPolyMapPerformanceModeName(QvPolyMapPerformanceMode mode)
{
    return mode == QvPolyMapPerformanceMode::XFADE ? "XFADE" : "SWITCH";
}

} // namespace Sampler
