/*
 * Checks when files may be changed, with all the locks held by one process, so the answers come
 * from counting holders inside it. Each test keeps some locks alive and then asks for a write lock
 * that lasts only for the question. The cases cover several readers, an unfinished change, ids
 * with equal hashes and an unusable data folder.
 */
#include "QvBackend/Files/InstrumentReadLock.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "support/ScopedHome.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using Ids = InstrumentLock::Ids;

struct InstrumentReadLockTest : testing::Test
{
    // The temporary lock is released on return, so one question can't influence the next.
    static bool mayChange(const Ids& ids) { return InstrumentWriteLock(ids).isAllowed(); }

    const test::ScopedHome home;
};

TEST_F(InstrumentReadLockTest, FilesCanOnlyBeChangedAfterTheirLastUserHasFinished)
{
    // The repeated "violin" counts once per lock object, so the count is 2 after the next line and
    // 1 after the reset.
    auto first = std::make_unique<InstrumentReadLock>(Ids{"violin", "viola", "violin"});
    const auto second = std::make_unique<InstrumentReadLock>(Ids{"violin"});
    EXPECT_FALSE(mayChange({"harp", "viola"}));
    EXPECT_TRUE(mayChange({"harp", "harp"}));

    first.reset();
    EXPECT_TRUE(mayChange({"viola"}));
    EXPECT_FALSE(mayChange({"violin"}));
    EXPECT_TRUE(InstrumentReadLock::existsAnywhere("violin"));
    EXPECT_FALSE(InstrumentReadLock::existsInOtherPrograms("violin"));
}

TEST_F(InstrumentReadLockTest, LoadingDoesNotWaitForeverIfTheFilesAreBeingChanged)
{
    const auto change = std::make_unique<InstrumentWriteLock>(Ids{"violin"});
    ASSERT_TRUE(change->isAllowed());
    EXPECT_FALSE(mayChange({"violin"}));
    const InstrumentReadLock late({"violin"}, std::chrono::seconds(0));
    // A timeout on "violin" leaves other instruments unaffected: this lock succeeds and blocks the
    // change below.
    const InstrumentReadLock next({"viola"}, std::chrono::seconds(0));
    EXPECT_FALSE(mayChange({"viola"}));
}

TEST_F(InstrumentReadLockTest, InstrumentsWithEqualHashesShareTheirLock)
{
    // These two ids have the same hash, so they share a byte in the lock file.
    const std::string one = "8yn0iYCKYHlIj4-BwPqk", other = "GReLUrM4wMqfg9yzV3KQ";
    auto first = std::make_unique<InstrumentReadLock>(Ids{one});
    // Both ids lead to one place, which this object counts once. After the reset, one holder
    // remains.
    const auto second = std::make_unique<InstrumentReadLock>(Ids{other, one});
    first.reset();
    EXPECT_FALSE(mayChange({other}));
}

TEST_F(InstrumentReadLockTest, WithoutALockFileTheLocksStillWorkInsideTheProcess)
{
    // A plain file occupies the path of the folder, so no lock file can be created inside it.
    test::writeFile(QvBackendFileManager::getApplicationDataDirectoryPath(), "in the way");
    const InstrumentReadLock use({"violin"}, std::chrono::seconds(0));
    EXPECT_TRUE(mayChange({"viola"}));
    EXPECT_FALSE(mayChange({"violin"}));
}

} // namespace
} // namespace Sampler
