// From a model's number, which may come from a damaged project, to one that a widget can show.

#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace Sampler
{

/// Within `limit` either way. What is no number is 0.
inline int truncateToShow(double value, int limit = std::numeric_limits<int>::max())
{
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp<double>(value, -limit, limit));
}

} // namespace Sampler
