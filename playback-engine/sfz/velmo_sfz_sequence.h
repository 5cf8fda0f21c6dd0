// The round robin of a patch. There is one counter for each possible `seq_length`. All counters advance together, even
// those that the patch doesn't use.
//
// An articulation has one patch for each microphone position. Because the counters of these patches are always the
// same, all positions play the same round robin, even if their regions differ. The round robin also continues if
// another SFZ file is loaded into the patch.
#pragma once

#include "sfz/velmo_sfz_region.h"

#include <array>
#include <cstdint>

struct velmo_sfz_sequence
{
    /// Element n is the counter for regions with a `seq_length` of n + 1. It counts from 0 to n, and then starts again.
    std::array<uint8_t, velmo_sfz_max_sequence_length> steps;
};

/// Returns the `seq_position` that plays now, for regions whose `seq_length` is `length`. Returns 1 if `length` is
/// invalid.
inline uint8_t velmo_sfz_sequence_position(const velmo_sfz_sequence& sequence, uint8_t length)
{
    return length >= 1 && length <= velmo_sfz_max_sequence_length ? sequence.steps[length - 1] + 1 : 1;
}

void velmo_sfz_sequence_step(velmo_sfz_sequence* sequence);

/// Moves each counter to a random position, but never to its current position. `chance` is a random number, at least 0
/// and less than 1.
void velmo_sfz_sequence_step_randomly(velmo_sfz_sequence* sequence, float chance);
