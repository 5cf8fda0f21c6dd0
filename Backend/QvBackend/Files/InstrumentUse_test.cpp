/*
 * Checks the rules between users and changes of instruments within a single process. Uses are
 * created and dropped in a chosen order, and short-lived changes probe what is still locked. Two
 * tests use a patience of zero, so that a lock that can't be had is given up after one attempt.
 */
#include "QvBackend/Files/InstrumentUse.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "support/ScopedHome.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using Ids = InstrumentLock::Ids;

struct InstrumentUseTest : testing::Test
{
    // The answer is read before the temporary change ends and unlocks its places.
    static bool mayChange(const Ids& ids) { return InstrumentChange(ids).isAllowed(); }

    const test::ScopedHome home;
};

TEST_F(InstrumentUseTest, NothingChangesUntilTheLastUserInTheProcessHasGone)
{
    auto first = std::make_unique<InstrumentUse>(Ids{"violin", "viola", "violin"});
    const auto second = std::make_unique<InstrumentUse>(Ids{"violin"});
    // "harp" is free, but "viola" is not, so the whole change is refused. The lock on "harp" ends
    // with it, which lets the next line succeed.
    EXPECT_FALSE(mayChange({"harp", "viola"}));
    EXPECT_TRUE(mayChange({"harp", "harp"}));

    first.reset();
    EXPECT_TRUE(mayChange({"viola"}));
    EXPECT_FALSE(mayChange({"violin"}));
    EXPECT_TRUE(InstrumentUse::existsAnywhere("violin"));
    // A process's own locks don't count as those of another program.
    EXPECT_FALSE(InstrumentUse::existsInOtherPrograms("violin"));
}

TEST_F(InstrumentUseTest, AChangeThatDoesNotEndIsNotWaitedForForEver)
{
    const auto change = std::make_unique<InstrumentChange>(Ids{"violin"});
    ASSERT_TRUE(change->isAllowed());
    // A second change is refused even though the same process holds the first.
    EXPECT_FALSE(mayChange({"violin"}));
    const InstrumentUse late({"violin"}, std::chrono::seconds(0));
    const InstrumentUse next({"viola"}, std::chrono::seconds(0));
    EXPECT_FALSE(mayChange({"viola"}));
}

TEST_F(InstrumentUseTest, InstrumentsThatShareAPlaceAreKeptTogether)
{
    // These two ids have the same hash, so they share a byte in the lock file.
    const std::string one = "8yn0iYCKYHlIj4-BwPqk", other = "GReLUrM4wMqfg9yzV3KQ";
    auto first = std::make_unique<InstrumentUse>(Ids{one});
    // Were the shared place counted twice here, it would stay locked after this object's end.
    const auto second = std::make_unique<InstrumentUse>(Ids{other, one});
    first.reset();
    EXPECT_FALSE(mayChange({other}));
}

TEST_F(InstrumentUseTest, WithoutAFolderForTheLocksTheyHoldInTheProcess)
{
    test::writeFile(QvBackendFileManager::getApplicationDataDirectoryPath(), "in the way");
    const InstrumentUse use({"violin"}, std::chrono::seconds(0));
    EXPECT_TRUE(mayChange({"viola"}));
    EXPECT_FALSE(mayChange({"violin"}));
}

} // namespace
} // namespace Sampler
