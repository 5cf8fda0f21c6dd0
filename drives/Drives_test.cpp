#include "Drives.h"

#include "support/Files.h"
#include "support/SleepingDrive.h"
#include "support/Wait.h"

#include <gtest/gtest.h>

#include <future>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

TEST(Drives, OneThatDoesntAnswerIsMissingAlsoBehindALink)
{
    const test::TempDir folder, home;
    fs::create_directory_symlink(folder.path(), home / "samples");
    const auto file = home / "samples/song";
    test::SleepingDrive drive(folder.path());
    if (!drive.isMounted())
        GTEST_SKIP() << "Nothing can be mounted here.";
    EXPECT_TRUE(isDriveThere(file));

    drive.fallAsleep();
    EXPECT_TRUE(test::waitUntil([&] { return !isDriveThere(file); }));
    EXPECT_FALSE(isDriveThereAtOnce(file));
    EXPECT_TRUE(isDriveThere(home / "other"));

    drive.wakeUp();
    EXPECT_TRUE(test::waitUntil([&] { return isDriveThere(file); }));
}

TEST(Drives, TheWindowTouchesNoneThatMayHaveGoneOffSinceItsAnswer)
{
    const test::TempDir folder;
    test::SleepingDrive drive(folder.path());
    if (!drive.isMounted())
        GTEST_SKIP() << "Nothing can be mounted here.";
    EXPECT_TRUE(test::waitUntil([&] { return isDriveThereAtOnce(folder / "song"); }));

    drive.fallAsleep();
    const auto asked = std::async(std::launch::async, [&] { return isDriveThereAtOnce(folder / "other/song"); });
    EXPECT_EQ(asked.wait_for(std::chrono::seconds(10)), std::future_status::ready);
    drive.wakeUp();
}

} // namespace
} // namespace Sampler
