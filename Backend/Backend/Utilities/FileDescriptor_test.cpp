#include "Backend/Utilities/FileDescriptor.h"

#include "support/Files.h"

#include <gtest/gtest.h>

#include <fcntl.h>

namespace Sampler
{
namespace
{

TEST(FileDescriptor, FlushingALargeFileCanBeStopped)
{
    const test::TempDir folder;
    FileDescriptor file(folder / "large", O_WRONLY | O_CREAT);
    std::filesystem::resize_file(folder / "large", 1'000'000'000);

    int parts = 0;
    EXPECT_TRUE(file.flush([&] { return parts == 3 || ++parts == 3; }));
    EXPECT_EQ(parts, 3);
    EXPECT_TRUE(file.flush([&] { return ++parts < 0; }));
    EXPECT_GT(parts, 20);
}

} // namespace
} // namespace Sampler
