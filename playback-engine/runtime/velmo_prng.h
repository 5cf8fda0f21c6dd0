// A small, fast pseudo-random generator; not for secrets. Not synchronised; fit for the audio thread.
#pragma once

#include <cstdint>

struct velmo_prng
{
    uint32_t a, b, c, d;
};

void velmo_prng_initialize(velmo_prng* prng, uint32_t seed);
uint32_t velmo_prng_read(velmo_prng* prng);

/// Uniform from `low` to `high`, both included; the range wraps when `high` is below `low`. Equal ends draw nothing.
uint32_t velmo_prng_read_range(velmo_prng* prng, uint32_t low, uint32_t high);
