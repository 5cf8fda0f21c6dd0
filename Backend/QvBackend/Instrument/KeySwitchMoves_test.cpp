#include "QvBackend/Instrument/KeySwitchMoves.h"

#include <gtest/gtest.h>

#include <limits>

namespace Sampler::KeySwitchMoves
{
namespace
{

TEST(KeySwitchMoves, ADragStopsAtTheEndsOfTheKeyboard)
{
    const std::tuple<Notes, int, Notes> cases[]{{{24, 25, 26}, 3, {27, 28, 29}}, {{120, 124}, 5, {122, 126}},
                                                {{0, 1, 2}, -4, {0, 1, 2}},      {{0, 127}, 1, {0, 127}},
                                                {{126, 127}, 0, {126, 127}},     {Notes(), 5, Notes()}};
    for (const auto& [notes, delta, expected] : cases)
        EXPECT_EQ(drag(notes, delta), expected) << delta;
}

TEST(KeySwitchMoves, ResetPlacesKeySwitchesOutsideOfThePlayingRange)
{
    const Notes notes{30, 32, 70, 71};
    EXPECT_EQ(reset(notes, 6, 36, 60), (Notes{24, 25, 26, 27}));
    EXPECT_EQ(reset(notes, 6, 26, 60), (Notes{24, 25, 61, 62}));
    EXPECT_EQ(reset(notes, 6, 26, 126), notes);
    EXPECT_EQ(reset(notes, 31, 36, 60), notes);
    EXPECT_EQ(reset(notes, std::numeric_limits<int>::min(), 0, std::numeric_limits<int>::max()), notes);
}

TEST(KeySwitchMoves, KeySwitchesMoveAwayFromThePlayingKeys)
{
    const struct
    {
        const char* what;
        Notes notes;
        int low, high;
        Span switchesBefore;
        Notes expected;
    } cases[]{{"from below", {40, 41, 43}, 36, 96, {24, 28}, {97, 98, 100}},
              {"from above", {90, 91, 93}, 36, 96, {100, 104}, {32, 33, 35}},
              {"no room above", {40, 41, 43}, 36, 124, {24, 28}, {32, 33, 35}},
              {"no room below", {90, 91, 93}, 2, 96, {100, 104}, {97, 98, 100}},
              {"no room at all", {24, 25, 27}, 1, 126, {24, 28}, {24, 25, 27}},
              {"over the low end", {30, 35, 36, 39}, 36, 96, {20, 30}, {30, 35, 97, 100}},
              {"over the high end", {90, 96, 97, 99}, 36, 96, {100, 110}, {29, 35, 97, 99}},
              {"around the keys", {30, 100}, 36, 96, {20, 30}, {30, 100}},
              {"apart", {97, 99, 101}, 36, 95, {97, 102}, {97, 99, 101}},
              {"on both sides before", {29, 97, 99}, 36, 96, {30, 101}, {29, 30, 31}}};
    for (const auto& [what, notes, low, high, switchesBefore, expected] : cases)
    {
        const auto keys = makeKeyRange(low, high);
        EXPECT_EQ(fixOverlappingKS(notes, keys, keys, {{36, 90}, {36, 90}, switchesBefore}), expected) << what;
    }
}

} // namespace
} // namespace Sampler::KeySwitchMoves
