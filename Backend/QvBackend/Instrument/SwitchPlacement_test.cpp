#include "QvBackend/Instrument/SwitchPlacement.h"

#include <gtest/gtest.h>
#include <limits>
#include <numeric>

namespace Sampler
{
namespace
{

using enum QvArticulationSwitchType;
using Values = std::vector<int>;

Values range(int first, int last, const Values& following = {})
{
    Values values(last - first + 1);
    std::iota(values.begin(), values.end(), first);
    values.insert(values.end(), following.begin(), following.end());
    return values;
}

TEST(SwitchPlacement, ANewSwitchGetsTheLowestOfTheLeastUsedValues)
{
    Values oftenShared(101, 126);
    oftenShared.resize(201, 127);
    const struct
    {
        const char* name;
        SwitchPlacement placement;
        Values used;
        int expected;
    } cases[] = {
        {"a low instrument switches above its range", {.keyRangeLow = 35}, {96, 97}, 98},
        {"a high one below", {.keyRangeLow = 36}, {}, 24},
        {"a dragged area", {.keyRangeLow = 40, .areaShift = 5}, {}, 29},
        {"an area dragged below the keyboard", {.keyRangeLow = 40, .areaShift = -30}, {0}, 1},
        {"the range is skipped", {.keyRangeLow = 40}, range(24, 39), 61},
        {"and kept clear", {.keyRangeLow = 40}, range(24, 39, range(24, 39, range(61, 127, range(61, 127)))), 24},
        {"a full area begins again", {.areaStartLowInstrument = 120}, range(120, 127, {120}), 121},
        {"a value is given out a hundred times", {.areaStartLowInstrument = 126}, oftenShared, 126},
        {"an area above the keyboard", {.areaStartLowInstrument = 130}, {}, 130},
        {"an area inside the range", {.keyRangeHigh = 127}, {}, 96},
        {"values that are no keys don't count", {}, {-1, 129, 96 + 128}, 96},
        {"programs begin at 0", {.type = PC_SWITCH}, {0, 1}, 2},
        {"the range counts as used once", {.type = PC_SWITCH}, range(0, 29), 61},
        {"and is given out after that", {.type = PC_SWITCH}, range(0, 29, range(0, 29, range(61, 127))), 30},
    };
    for (const auto& one : cases)
        EXPECT_EQ(one.placement.findFreeValue(one.used), one.expected) << one.name;
}

TEST(SwitchPlacement, TheNextKeySwitchValueSkipsThePlayingRange)
{
    constexpr int highest = std::numeric_limits<int>::max();
    EXPECT_EQ(SwitchPlacement{}.findNextValue(28), 29);
    EXPECT_EQ(SwitchPlacement{}.findNextValue(29), 61);
    EXPECT_EQ(SwitchPlacement{}.findNextValue(40), 61) << "the user has chosen a key inside the range";
    EXPECT_EQ(SwitchPlacement{.keyRangeHigh = 127}.findNextValue(96), 97) << "there are no keys above the range";
    EXPECT_EQ(SwitchPlacement{.keyRangeHigh = 127}.findNextValue(29), 128);
    EXPECT_EQ(SwitchPlacement{.type = PC_SWITCH}.findNextValue(29), 30);
    EXPECT_EQ(SwitchPlacement{.keyRangeHigh = 10}.findNextValue(29), 30) << "a range without keys";
    EXPECT_EQ(SwitchPlacement{.keyRangeHigh = highest}.findNextValue(29), highest) << "a damaged range";
}

TEST(SwitchPlacement, SwitchValuesAreDistributedAccordingToTheSwitchType)
{
    const struct
    {
        const char* name;
        SwitchPlacement placement;
        Values expected;
    } cases[] = {
        {"keys", {.areaShift = 5}, {96, 97, 98}},
        {"keys jump over the range", {.keyRangeLow = 40, .keyRangeHigh = 100}, range(24, 39, range(101, 104))},
        {"an area inside the range", {.keyRangeHigh = 125}, {126, 127, 0}},
        {"programs", {.type = PC_SWITCH}, range(0, 127, {0})},
        {"controller values", {.type = CC_SWITCH}, {0, 42, 85}},
        {"the channel", {.type = MIDI_SWITCH, .midiChannel = 7}, {7, 7}},
    };
    for (const auto& one : cases)
        EXPECT_EQ(one.placement.distribute(one.expected.size()), one.expected) << one.name;
}

TEST(SwitchPlacement, ABlockOfKeySwitchesMovesOutOfThePlayingRangeIfThereIsRoom)
{
    const struct
    {
        const char* name;
        SwitchPlacement placement;
        int start;
        std::size_t size;
        std::optional<int> expected;
    } cases[] = {
        {"ends just below the range", {}, 22, 8, std::nullopt},
        {"begins just above it", {}, 61, 8, std::nullopt},
        {"ends on its first key", {}, 23, 8, 96},
        {"begins on its last key", {}, 60, 8, 61},
        {"no key switches", {.type = PC_SWITCH}, 40, 8, std::nullopt},
        {"to the upper area", {.keyRangeLow = 20, .keyRangeHigh = 90}, 24, 20, 96},
        {"to the lower area", {.keyRangeLow = 40, .keyRangeHigh = 100}, 96, 8, 24},
        {"not to an area below the keyboard", {.areaStartHighInstrument = -10}, 60, 8, 61},
        {"nor to one that ends above it", {.areaStartLowInstrument = 120}, 30, 8, 22},
        {"just below the range", {.keyRangeLow = 20, .keyRangeHigh = 110}, 24, 8, 12},
        {"just above the range", {.keyRangeLow = 20, .keyRangeHigh = 110}, 96, 8, 111},
        {"never onto key 127", {.keyRangeLow = 20, .keyRangeHigh = 119}, 96, 8, 12},
        {"no room", {.keyRangeLow = 20, .keyRangeHigh = 110}, 24, 21, std::nullopt},
        {"a range without keys", {.keyRangeLow = 60, .keyRangeHigh = 30}, 56, 8, 96},
        {"a damaged range", {.keyRangeLow = 0, .keyRangeHigh = std::numeric_limits<int>::max()}, 24, 8, std::nullopt},
    };
    for (const auto& one : cases)
        EXPECT_EQ(one.placement.findStartOffRange(one.start, one.size), one.expected) << one.name;
}

} // namespace
} // namespace Sampler
