// Works out how much of each sample a patch needs in memory.

#pragma once

#include "PatchPreloadEntry.h"

#include <cstdint>
#include <span>

struct velmo_sfz_patch;

namespace Sampler
{

/// Fills in an entry for each region with a sample, in the patch's order, and answers how many: fewer than there is
/// room for when no section is left. `nextSection` begins at 0. The caller holds the mixer lock, so a path is copied
/// into the space that its entry has reserved.
std::size_t suggestPreloads(velmo_sfz_patch& patch, std::uint32_t sampleRate, double seconds, std::size_t& nextSection,
                            std::span<PatchPreloadEntry> entries);

} // namespace Sampler
