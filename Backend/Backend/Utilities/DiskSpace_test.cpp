#include "Backend/Utilities/DiskSpace.h"

#include "support/Files.h"

#include <gtest/gtest.h>

#include <csignal>

#include <sys/resource.h>

namespace Sampler
{
namespace
{

TEST(DiskSpaceDeathTest, AProcessThatIsKilledWhileItChecksWriteAccessLeavesNoFile)
{
    const test::TempDir folder;
    EXPECT_EQ(findWriteProblem(folder.path()), 0);

    const auto dieAtTheFirstByte = [&]
    {
        const rlimit none{0, 0};
        ::setrlimit(RLIMIT_FSIZE, &none);
        findWriteProblem(folder.path());
    };
    EXPECT_EXIT(dieAtTheFirstByte(), testing::KilledBySignal(SIGXFSZ), "");
    EXPECT_TRUE(std::filesystem::is_empty(folder.path()));
}

} // namespace
} // namespace Sampler
