#include "QvBackend/Instrument/SwitchRanges.h"

#include <gtest/gtest.h>
#include <limits>
#include <numeric>

namespace Sampler::SwitchRanges
{
namespace
{

TEST(SwitchRanges, ControllerValuesAreDividedEvenlyAmongTheRanges)
{
    EXPECT_EQ(share(0), Starts{});
    EXPECT_EQ(share(3), (Starts{0, 42, 85}));
    EXPECT_EQ(share(7), (Starts{0, 18, 36, 54, 73, 91, 109}));
    EXPECT_EQ(share(200).back(), 127);
}

TEST(SwitchRanges, ANewRangeIsPlacedWhereItGetsTheMostValues)
{
    const struct
    {
        const char* name;
        Starts starts;
        int expected;
    } cases[] = {
        {"the first has them all", {}, 0},
        {"half of the only one", {0}, 64},
        {"half of the first of the widest", {64, 0}, 32},
        {"half of the last", {0, 10, 20}, 74},
        {"all that lies below", {64, 100}, 0},
        {"unless half of another is more", {10, 20}, 74},
        {"what is no value doesn't count", {-5, 0, 129}, 64},
    };
    for (const auto& one : cases)
        EXPECT_EQ(findFreeStart(one.starts), one.expected) << one.name;
}

TEST(SwitchRanges, AnInsertedRangeGetsHalfOfThePreviousRangeIfPossible)
{
    constexpr int highest = std::numeric_limits<int>::max();
    const struct
    {
        const char* name;
        Starts starts;
        std::size_t place;
        Starts expected;
    } cases[] = {
        {"into nothing", {}, 3, {0}},
        {"between two", {0, 64, 96}, 1, {0, 32, 64, 96}},
        {"an odd width", {0, 3}, 1, {0, 2, 3}},
        {"behind all", {0, 64}, 2, {0, 64, 96}},
        {"past the end", {0, 64}, 9, {0, 64, 96}},
        {"on top", {0, 64}, 0, {0, 32, 64}},
        {"on top, where values are free", {5, 64}, 0, {0, 5, 64}},
        {"no room: up to the next gap", {0, 1, 2, 3, 9, 10}, 2, {0, 1, 2, 3, 4, 9, 10}},
        {"no room at the end: down", {0, 125, 126, 127}, 4, {0, 124, 125, 126, 127}},
        {"two on one value", {7, 7, 20}, 1, {7, 8, 9, 20}},
        {"damaged ones become values", {-4, 64, highest}, 3, {0, 64, 126, 127}},
    };
    for (const auto& one : cases)
        EXPECT_EQ(insert(one.starts, one.place), one.expected) << one.name;

    Starts every(128);
    std::iota(every.begin(), every.end(), 0);
    EXPECT_EQ(insert(every, 5), share(129));
}

} // namespace
} // namespace Sampler::SwitchRanges
