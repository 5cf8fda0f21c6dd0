// The round robin of a patch: one counter for each `seq_length`. All lengths are counted whether or not the patch uses
// them, so the microphones of an articulation stay in step although their regions differ, and across an override.
#pragma once

#include "sfz/velmo_sfz_region.h"

#include <array>
#include <cstdint>

/// Zeroed, every counter stands at its first position.
struct velmo_sfz_sequence
{
    /// Element n belongs to length n + 1 and counts from 0.
    std::array<uint8_t, velmo_sfz_max_sequence_length> steps;
};

/// From 1 to `length`; 1 for a length that doesn't exist.
inline uint8_t velmo_sfz_sequence_position(const velmo_sfz_sequence& sequence, uint8_t length)
{
    return length >= 1 && length <= velmo_sfz_max_sequence_length ? sequence.steps[length - 1] + 1 : 1;
}

void velmo_sfz_sequence_step(velmo_sfz_sequence* sequence);

/// Moves every counter to any position but its own; `chance`, at least 0 and below 1, decides which.
void velmo_sfz_sequence_step_randomly(velmo_sfz_sequence* sequence, float chance);
