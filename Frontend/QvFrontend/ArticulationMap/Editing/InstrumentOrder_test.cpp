#include "QvFrontend/ArticulationMap/Editing/InstrumentOrder.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

struct Move
{
    std::vector<int> channels;
    std::size_t from, to;
    /// The instruments are called a, b, c and so on. "b1 c2" means that b has channel 1 and c has channel 2.
    std::string expected;
};

std::string describe(const InstrumentOrder& order)
{
    std::string text;
    for (const auto& [index, channel] : order)
        text += (text.empty() ? "" : " ") + (static_cast<char>('a' + index) + std::to_string(channel));
    return text;
}

TEST(InstrumentOrder, TheSequenceOfChannelsStaysTheSame)
{
    for (const auto& [channels, from, to, expected] : {Move{{1, 2, 3}, 0, 3, "b1 c2 a3"},
                                                       {{1, 5, 9}, 2, 0, "c1 a5 b9"},
                                                       {{1, 2, 3}, 1, 1, "a1 b2 c3"},
                                                       {{1, 2, 3}, 1, 2, "a1 b2 c3"},
                                                       {{4}, 0, 1, ""}})
        EXPECT_EQ(describe(moveAndKeepChannelSequence(channels, from, to)), expected);
}

TEST(InstrumentOrder, TakingOverAChannelShiftsTheOthersUpToTheFirstGapButNotBeyondSixteen)
{
    for (const auto& [channels, from, to, expected] : {Move{{1, 2, 3}, 2, 0, "c1 a2 b3"},
                                                       {{1, 2, 7, 9}, 3, 0, "d1 a2 b3 c7"},
                                                       {{1, 2, 3}, 0, 3, "b2 c3 a4"},
                                                       {{14, 15, 16}, 0, 3, "b15 c16 a16"},
                                                       {{1, 15, 16}, 0, 1, "a15 b16 c16"},
                                                       {{1, 2, 3}, 1, 1, ""},
                                                       {{1, 2, 3}, 2, 3, ""}})
        EXPECT_EQ(describe(moveAndTakeOverChannel(channels, from, to)), expected);
}

} // namespace
} // namespace Sampler
