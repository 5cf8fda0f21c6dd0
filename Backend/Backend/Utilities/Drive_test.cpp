#include "Backend/Utilities/Drive.h"

#include "support/Wait.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>

namespace Sampler
{
namespace
{

using namespace std::chrono_literals;

TEST(Drive, OneThatIsOffIsAskedOnceAndIsThereAgainWhenItAnswers)
{
    std::promise<void> power;
    // The drive's thread may end after the test.
    static std::atomic<int> questions = 0, returns = 0;
    const auto drive = std::make_shared<Drive>(
        [isOn = power.get_future().share()](const std::string&)
        {
            ++questions;
            isOn.wait();
            return true;
        },
        1ms, [] { ++returns; });

    for (const auto* file : {"song", "samples", "song"})
        EXPECT_FALSE(drive->isThere(file));
    EXPECT_FALSE(drive->isThereAtOnce("song"));
    EXPECT_EQ(questions, 1);
    EXPECT_EQ(returns, 0);

    power.set_value();
    EXPECT_TRUE(test::waitUntil([] { return returns == 1; }));
    EXPECT_TRUE(test::waitUntil([&] { return drive->isThere("song"); }));
}

TEST(Drive, OneThatMustWakeUpIsWaitedFor)
{
    static std::atomic<bool> hasReturned = false;
    const auto drive = std::make_shared<Drive>(
        [](const std::string&)
        {
            std::this_thread::sleep_for(20ms);
            return true;
        },
        60s, [] { hasReturned = true; });
    EXPECT_TRUE(drive->isThere("song"));
    EXPECT_FALSE(hasReturned);
}

TEST(Drive, OneThatRefusesIsMissingAtOnceAndItsReturnIsTold)
{
    static std::atomic<bool> isOn = false, hasReturned = false;
    const auto drive =
        std::make_shared<Drive>([](const std::string&) { return isOn.load(); }, 60s, [] { hasReturned = true; });
    EXPECT_FALSE(drive->isThere("song"));
    EXPECT_FALSE(hasReturned);
    isOn = true;
    EXPECT_TRUE(test::waitUntil([] { return hasReturned.load(); }));
    EXPECT_TRUE(drive->isThere("song"));
}

} // namespace
} // namespace Sampler
