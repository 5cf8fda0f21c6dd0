#include "QvBackend/Files/QvUserContextFile.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "support/Files.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

namespace Sampler
{

TEST(QvUserContextFile, OnlyTheOwnerMayReadTheFileEvenIfItExistedBefore)
{
    const test::TempDir folder;
    test::writeFile(folder / "User.json", "{}");
    ASSERT_EQ(::chmod((folder / "User.json").c_str(), 0644), 0);
    test::writeFile(folder / ".saving-User.json", "{}");

    EXPECT_TRUE(QvUserContextFile().save(folder / "User.json"));
    EXPECT_EQ(QvBackendFileManager::getFilePermissions(folder / "User.json"), "600");
}

} // namespace Sampler
