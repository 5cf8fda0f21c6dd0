// A small and fast generator for pseudo-random numbers. It isn't secure enough for cryptography. Not thread-safe, but
// suitable for the audio thread.
#pragma once

#include <cstdint>

struct velmo_prng
{
    uint32_t a, b, c, d;
};

void velmo_prng_initialize(velmo_prng* prng, uint32_t seed);
uint32_t velmo_prng_read(velmo_prng* prng);

/// Returns a random number from `low` to `high`, including both. If `high` is less than `low`, the range continues from
/// UINT32_MAX to 0.
uint32_t velmo_prng_read_range(velmo_prng* prng, uint32_t low, uint32_t high);
