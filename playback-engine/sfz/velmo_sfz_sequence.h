// The round robin of a patch: one counter for each `seq_length`. All lengths are counted whether or not the patch uses
// them, so the microphones of an articulation stay in step although their regions differ, and across an override.
#pragma once

#include <array>
#include <cstdint>

inline constexpr uint8_t velmo_sfz_longest_sequence = 100;

/// Zeroed, every counter stands at its first position.
struct velmo_sfz_sequence
{
    /// Element n belongs to length n + 1 and counts from 0.
    std::array<uint8_t, velmo_sfz_longest_sequence> steps;
};

/// From 1 to `length`; 1 for a length that doesn't exist.
inline uint8_t velmo_sfz_sequence_position(const velmo_sfz_sequence& sequence, uint8_t length)
{
    return length >= 1 && length <= velmo_sfz_longest_sequence ? sequence.steps[length - 1] + 1 : 1;
}

void velmo_sfz_sequence_step(velmo_sfz_sequence* sequence);

/// Moves every counter to any position but its own; `draw` is a random number that decides which.
void velmo_sfz_sequence_step_randomly(velmo_sfz_sequence* sequence, uint16_t draw);
