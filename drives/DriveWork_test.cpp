#include "DriveWork.h"

#include "Drives.h"
#include "support/Files.h"
#include "support/SleepingDrive.h"
#include "support/Wait.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

struct DriveWorkTest : testing::Test
{
    void SetUp() override
    {
        if (!drive.isMounted())
            GTEST_SKIP() << "Nothing can be mounted here.";
        drive.fallAsleep();
    }

    DriveWork::Work writing(const std::string& text) const
    {
        return [file = file, text](const std::stop_token& stop)
        {
            test::writeFile(file, text);
            if (!stop.stop_requested())
                test::writeFile(file, text + " to the end");
        };
    }

    const test::TempDir folder;
    const fs::path file = folder / "song";
    test::SleepingDrive drive{folder.path()};
};

TEST_F(DriveWorkTest, BlockedWorkIsAbandonedAndPreventsOtherWorkUntilTheDriveResponds)
{
    EXPECT_FALSE(DriveWork({file}, writing("first")).finish());
    drive.wakeUp();
    EXPECT_TRUE(test::waitUntil([&] { return DriveWork({folder.path()}, [](const auto&) {}).finish(); }));
    EXPECT_EQ(test::readFile(file), "first");

    EXPECT_TRUE(DriveWork({file}, writing("second")).finish());
    EXPECT_EQ(test::readFile(file), "second to the end");
}

TEST_F(DriveWorkTest, WorkWaitsForItsOwnDriveWithoutATimeLimit)
{
    std::promise<bool> answer;
    std::ignore = DriveWork({file}, [&](const auto&) { answer.set_value(isDriveThere(file)); }).finish();
    drive.wakeUp();
    EXPECT_TRUE(answer.get_future().get());
}

TEST_F(DriveWorkTest, AbandonedWorkOnlyBlocksNewWorkOnTheSamePaths)
{
    const test::TempDir elsewhere;
    std::promise<void> answer;
    EXPECT_FALSE(DriveWork({file, elsewhere / "a"}, [held = answer.get_future().share()](const auto&) { held.wait(); })
                     .finish());
    drive.wakeUp();

    const auto begins = [&](const std::string& name)
    { return DriveWork({elsewhere / name}, [](const auto&) {}).finish(); };
    EXPECT_FALSE(begins("a"));
    EXPECT_FALSE(begins("a/song"));
    EXPECT_TRUE(begins("ab"));
    answer.set_value();
    EXPECT_TRUE(test::waitUntil([&] { return begins("a/song"); }));
}

TEST(DriveWork, StopsWhenTheProgramExits)
{
    std::stop_source exit;
    bool isStopped = false;
    const auto waitForStop = [&](const std::stop_token& stop)
    {
        exit.request_stop();
        isStopped = stop.stop_requested();
    };
    EXPECT_TRUE(DriveWork({"/"}, waitForStop, exit.get_token()).finish());
    EXPECT_TRUE(isStopped);
}

TEST(DriveWork, DestroysTheWorkBeforeFinishReturns)
{
    bool isDestroyed = false;
    std::shared_ptr<void> owned(nullptr,
                                [&](auto)
                                {
                                    std::this_thread::sleep_for(std::chrono::milliseconds(10));
                                    isDestroyed = true;
                                });
    EXPECT_TRUE(DriveWork({"/"}, [owned = std::move(owned)](const auto&) {}).finish());
    EXPECT_TRUE(isDestroyed);
}

} // namespace
} // namespace Sampler
