// The names that documents and scripts use for a poly map's settings. Case matters.

#pragma once

#include "QvBackend/Patch/QvPolyMapZoneRange.h"

#include <string>
#include <string_view>

namespace Sampler
{

/// VELOCITY for an unknown name.
QvPolyMapTrackingType fromPolyMapTrackingTypeName(std::string_view name);
std::string toPolyMapTrackingTypeName(QvPolyMapTrackingType type);

/// SWITCH for an unknown name.
QvPolyMapPerformanceMode fromPolyMapPerformanceModeName(std::string_view name);
std::string toPolyMapPerformanceModeName(QvPolyMapPerformanceMode mode);

} // namespace Sampler
