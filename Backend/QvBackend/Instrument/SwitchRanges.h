// How the children of an instrument share the values of the controller that switches them. Each has a range, which
// begins at its switch value and ends where the next begins.

#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace Sampler::SwitchRanges
{

/// Where the ranges begin, in their order.
using Starts = std::vector<int>;

/// All of one size, as far as that goes.
Starts share(std::size_t count);

/// For one more child, without moving another: the upper half of the widest range, or what lies below them all if that
/// is more. The starts may have any order.
int findFreeStart(std::span<const int> starts);

/// Adds a range at a place in the order. It takes the upper half of the one before, or on top the lower half of the
/// first. Others move only where there is no room, and then no farther than they must.
Starts insert(Starts starts, std::size_t place);

} // namespace Sampler::SwitchRanges
