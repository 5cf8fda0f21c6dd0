#include "runtime/velmo_prng.h"

#include <bit>

void velmo_prng_initialize(velmo_prng* prng, uint32_t seed)
{
    constexpr int warm_up_steps = 20;
    *prng = {0xF1EA5EED, seed, seed, seed};
    for (int step = 0; step < warm_up_steps; ++step)
        velmo_prng_read(prng);
}

uint32_t velmo_prng_read(velmo_prng* prng)
{
    const uint32_t e = prng->a - std::rotl(prng->b, 27);
    prng->a = prng->b ^ std::rotl(prng->c, 17);
    prng->b = prng->c + prng->d;
    prng->c = prng->d + e;
    prng->d = e + prng->a;
    return prng->d;
}

uint32_t velmo_prng_read_range(velmo_prng* prng, uint32_t low, uint32_t high)
{
    const uint32_t range = high - low;
    if (range == 0)
        return low;

    // Divide all 32-bit numbers into buckets of the same size, one for each possible result. Reject the numbers after
    // the last bucket. Otherwise, some results would be more likely than others.
    const uint64_t bucket_width = (uint64_t{1} << 32) / (uint64_t{range} + 1);
    for (;;)
    {
        const auto bucket = static_cast<uint32_t>(velmo_prng_read(prng) / bucket_width);
        if (bucket <= range)
            return low + bucket;
    }
}
