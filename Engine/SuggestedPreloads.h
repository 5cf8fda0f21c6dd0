// Calculates which part of each sample should be in memory before a patch is played.

#pragma once

#include "PatchPreloadEntry.h"

#include <cstdint>
#include <span>

struct velmo_sfz_patch;

namespace Sampler
{

/// Fills `entries` with the samples of the next regions of the patch. `nextSection` says where to continue, and must be
/// 0 in the first call. Returns the number of entries that were filled. If this is less than the size of `entries`, the
/// patch has no more regions.
///
/// The caller must hold the mixer lock. Reserve memory for the file names in `entries` first, so that this function
/// doesn't have to allocate any.
std::size_t suggestPreloads(velmo_sfz_patch& patch, std::uint32_t sampleRate, double seconds, std::size_t& nextSection,
                            std::span<PatchPreloadEntry> entries);

} // namespace Sampler
