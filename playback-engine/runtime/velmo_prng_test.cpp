/*
 * Compares the generator with known numbers, and checks that ranges are even and stay within their
 * limits.
 */
#include "runtime/velmo_prng.h"

#include <gtest/gtest.h>

#include <map>

TEST(Prng, AFixedSeedGivesAFixedSeries)
{
    velmo_prng prng;
    velmo_prng_initialize(&prng, 0);
    // An empty range returns early without using up a number, so the series still starts at the
    // next line.
    EXPECT_EQ(velmo_prng_read_range(&prng, 5, 5), 5u);
    EXPECT_EQ(velmo_prng_read(&prng), 0x1A9B6C07u);
    EXPECT_EQ(velmo_prng_read(&prng), 0x9A550895u);
    EXPECT_EQ(velmo_prng_read_range(&prng, 0, UINT32_MAX), 0xF12BE876u);
    // 65536 results give buckets of 65536 numbers, which leaves the upper 16 bits.
    EXPECT_EQ(velmo_prng_read_range(&prng, 0, 0xFFFF), 0x0902BA19u >> 16);
}

TEST(Prng, ARangeIsCoveredEvenlyEvenWhenItWraps)
{
    velmo_prng prng;
    velmo_prng_initialize(&prng, 7);
    std::map<uint32_t, int> counts;
    // 1 - UINT32_MAX wraps to 2, which means three results.
    for (int draw = 0; draw < 30000; ++draw)
        ++counts[velmo_prng_read_range(&prng, UINT32_MAX, 1)];
    EXPECT_EQ(counts.size(), 3u);
    for (const uint32_t value : {UINT32_MAX, 0u, 1u})
        EXPECT_NEAR(counts[value], 10000, 300);

    // A quarter of all 32-bit numbers is above this range. These numbers have to be rejected.
    for (int draw = 0; draw < 100; ++draw)
        EXPECT_LE(velmo_prng_read_range(&prng, 0, 0xC0000000), 0xC0000000);
}
