// Works out how much of each sample a patch needs in memory.

#pragma once

#include "PatchPreloadEntry.h"

#include <cstdint>
#include <vector>

struct velmo_sfz_patch;

namespace Sampler
{

/// One entry for each region with a sample, in the patch's order. The caller holds the mixer lock.
std::vector<PatchPreloadEntry> suggestPreloads(velmo_sfz_patch& patch, std::uint32_t sampleRate, double seconds);

} // namespace Sampler
