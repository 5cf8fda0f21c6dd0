// Converts a number to an integer that a widget can show. The number may come from a damaged project, so it can have
// any value.

#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace Sampler
{

/// Rounds the value towards 0, and limits it to the range from -`limit` to `limit`. Returns 0 if the value isn't a
/// number (NaN).
inline int truncateToShow(double value, int limit = std::numeric_limits<int>::max())
{
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp<double>(value, -limit, limit));
}

} // namespace Sampler
