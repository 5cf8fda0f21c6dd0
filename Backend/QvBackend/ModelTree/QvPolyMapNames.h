// The names that projects and scripts use for the settings of a poly map. They are case-sensitive.

#pragma once

#include "QvBackend/Patch/QvPolyMapZoneRange.h"

#include <string>
#include <string_view>

namespace Sampler
{

/// Returns VELOCITY if the name is unknown.
QvPolyMapTrackingType fromPolyMapTrackingTypeName(std::string_view name);
std::string toPolyMapTrackingTypeName(QvPolyMapTrackingType type);

/// Returns SWITCH if the name is unknown.
QvPolyMapPerformanceMode fromPolyMapPerformanceModeName(std::string_view name);
std::string toPolyMapPerformanceModeName(QvPolyMapPerformanceMode mode);

} // namespace Sampler
