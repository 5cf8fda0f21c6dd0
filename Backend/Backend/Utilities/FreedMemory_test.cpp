#include "Backend/Utilities/FreedMemory.h"

#include "support/Wait.h"

#include <gtest/gtest.h>

TEST(FreedMemory, GoesBackOnceForAllThatEndsInARowAndNotWhileTheHostPlays)
{
    std::atomic<int> returns{0};
    Sampler::FreedMemory memory(std::chrono::milliseconds(20), [&] { ++returns; });
    memory.noteHost(true);
    for (int instance = 0; instance < 30; ++instance)
    {
        memory.returnSoon();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    EXPECT_EQ(returns, 0);
    memory.noteHost(false);
    EXPECT_TRUE(test::waitUntil([&] { return returns == 1; }));

    memory.returnSoon();
    EXPECT_TRUE(test::waitUntil([&] { return returns == 2; }));
}
