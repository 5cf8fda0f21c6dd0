#include "Backend/Utilities/FreedMemory.h"

#include "support/Wait.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

TEST(FreedMemory, ReturnsMemoryOnceForSeveralRequestsAndNotWhileTheHostPlays)
{
    std::atomic<int> returns{0};
    Sampler::FreedMemory memory(20ms, 1h, [&] { ++returns; });
    memory.setHostPlaying(true);
    for (int instance = 0; instance < 30; ++instance)
    {
        memory.returnMemorySoon();
        std::this_thread::sleep_for(2ms);
    }
    EXPECT_EQ(returns, 0);
    memory.setHostPlaying(false);
    EXPECT_TRUE(test::waitUntil([&] { return returns == 1; }));

    memory.returnMemorySoon();
    EXPECT_TRUE(test::waitUntil([&] { return returns == 2; }));
}

TEST(FreedMemory, ReturnsMemoryAfterTheLastNote)
{
    std::atomic<int> returns{0};
    Sampler::FreedMemory memory(1h, 20ms, [&] { ++returns; });
    memory.returnMemoryWhenIdle();
    EXPECT_TRUE(test::waitUntil([&] { return returns == 1; }));
}

TEST(FreedMemory, EndingNotesDoNotDelayAnEarlierRequest)
{
    std::atomic<int> returns{0};
    Sampler::FreedMemory memory(20ms, 1h, [&] { ++returns; });
    memory.returnMemorySoon();
    const auto isReturned = [&]
    {
        memory.returnMemoryWhenIdle();
        return returns == 1;
    };
    EXPECT_TRUE(test::waitUntil(isReturned));
}
