#include "Backend/Utilities/PowerOfTwo.h"

#include <gtest/gtest.h>

namespace Sampler
{

TEST(PowerOfTwo, RoundsUpAndReturnsZeroOnOverflow)
{
    constexpr std::uint32_t largest = 1u << 31;
    const std::pair<std::uint32_t, std::uint32_t> cases[] = {
        {0, 0}, {1, 1}, {512, 512}, {513, 1024}, {largest, largest}, {largest + 1, 0}};
    for (const auto& [number, rounded] : cases)
        EXPECT_EQ(pow2roundup(number), rounded);
}

} // namespace Sampler
