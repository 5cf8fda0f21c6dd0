#include "Backend/Utilities/FreedMemory.h"

#include "support/Wait.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

TEST(FreedMemory, GoesBackOnceForAllThatEndsInARowAndNotWhileTheHostPlays)
{
    std::atomic<int> returns{0};
    Sampler::FreedMemory memory(20ms, 1h, [&] { ++returns; });
    memory.noteHost(true);
    for (int instance = 0; instance < 30; ++instance)
    {
        memory.returnSoon();
        std::this_thread::sleep_for(2ms);
    }
    EXPECT_EQ(returns, 0);
    memory.noteHost(false);
    EXPECT_TRUE(test::waitUntil([&] { return returns == 1; }));

    memory.returnSoon();
    EXPECT_TRUE(test::waitUntil([&] { return returns == 2; }));
}

TEST(FreedMemory, GoesBackAfterTheLastNoteToo)
{
    std::atomic<int> returns{0};
    Sampler::FreedMemory memory(1h, 20ms, [&] { ++returns; });
    memory.returnWhenIdle();
    EXPECT_TRUE(test::waitUntil([&] { return returns == 1; }));
}

TEST(FreedMemory, NotesThatEndElsewhereDontPutOffWhatIsToGoSoon)
{
    std::atomic<int> returns{0};
    Sampler::FreedMemory memory(20ms, 1h, [&] { ++returns; });
    memory.returnSoon();
    const auto isReturned = [&]
    {
        memory.returnWhenIdle();
        return returns == 1;
    };
    EXPECT_TRUE(test::waitUntil(isReturned));
}
