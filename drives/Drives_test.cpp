#include "Drives.h"

#include "support/Files.h"
#include "support/SleepingDrive.h"
#include "support/Wait.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>

#include <sys/mount.h>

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

TEST(Drives, OneThatIsTakenAwayWithItsFolderIsAskedNoMore)
{
    const test::TempDir folder;
    fs::create_directory(folder / "share");
    test::SleepingDrive drive(folder / "share");
    static std::atomic<bool> isAnswered = false;
    whenDriveReturns([] { isAnswered = true; });
    drive.fallAsleep();
    EXPECT_EQ(isDriveThere(folder / "share/song"), !drive.isMounted());
    if (::umount2((folder / "share").c_str(), MNT_FORCE | MNT_DETACH) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";
    fs::remove(folder / "share");
    EXPECT_TRUE(test::waitUntil([] { return isAnswered.load(); }));
}

} // namespace
} // namespace Sampler
