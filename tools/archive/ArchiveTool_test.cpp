#include "ArchiveTool.h"

#include "support/Files.h"
#include "testing/TestArchives.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace
{

struct ArchiveTool : testing::Test
{
    ArchiveTool()
    {
        test::writeFile(folder / "from/Patches/a.qv", "<group>");
        test::writeFile(folder / "from/large", large);
        EXPECT_EQ(run("keys", {"private", "public"}), 0);
    }

    /// The paths are names in the test's folder.
    int run(const std::string& command, std::initializer_list<const char*> paths)
    {
        std::vector arguments{command};
        for (const auto* path : paths)
            arguments.push_back(folder / path);
        output.str({});
        return archivetool::run(arguments, output, output);
    }

    test::TempDir folder;
    std::string large = test::randomBytes(1'100'000);
    std::ostringstream output;
};

} // namespace

TEST_F(ArchiveTool, PacksListsChecksAndUnpacks)
{
    ASSERT_EQ(run("pack", {"from/", "a.qvarc", "private"}), 0);
    ASSERT_EQ(run("pack", {"from", "a.qvmeta"}), 0);
    EXPECT_EQ(run("list", {"a.qvarc"}), 1);

    for (const auto* archive : {"a.qvarc", "a.qvmeta"})
    {
        EXPECT_EQ(run("check", {archive, "public"}), 0);
        EXPECT_EQ(run("list", {archive, "public"}), 0);
        EXPECT_EQ(output.str(), "           7  Patches/a.qv\n     1100000  large\n");

        fs::remove_all(folder / "to");
        EXPECT_EQ(run("unpack", {archive, "to", "public"}), 0);
        EXPECT_EQ(test::readFile(folder / "to/Patches/a.qv"), "<group>");
        EXPECT_TRUE(test::readFile(folder / "to/large") == large);
    }
}

TEST_F(ArchiveTool, PacksNeitherThePrivateKeyNorTheArchiveItself)
{
    fs::rename(folder / "private", folder / "from/Patches/private");
    for (int round = 0; round < 2; ++round)
        ASSERT_EQ(run("pack", {"from/Patches", "from/Patches/a.qvarc", "from/Patches/private"}), 0);
    run("list", {"from/Patches/a.qvarc", "public"});
    EXPECT_EQ(output.str(), "           7  a.qv\n");
}

TEST_F(ArchiveTool, WritesAnIndexThatFitsItsArchive)
{
    test::MemorySource archive(test::plainArchive({{"b", "1"}, {"a", "22"}}));
    test::writeFile(folder / "a.qvarc", archive.bytes);
    EXPECT_EQ(run("index", {"a.qvarc", "INDEX"}), 0);
    EXPECT_TRUE(securefilesystem::archive::TryParseArchiveIndex(test::readFile(folder / "INDEX"), archive));
}

TEST_F(ArchiveTool, SealsOneFileAndNoticesDamage)
{
    ASSERT_EQ(run("seal", {"from/large", "sealed", "private"}), 0);
    EXPECT_EQ(run("unseal", {"sealed", "back", "public"}), 0);
    EXPECT_TRUE(test::readFile(folder / "back") == large);

    auto bytes = test::readFile(folder / "sealed");
    bytes[1000] ^= 1;
    test::writeFile(folder / "sealed", bytes);
    EXPECT_EQ(run("check", {"sealed", "public"}), 1);
    EXPECT_EQ(run("unseal", {"sealed", "damaged", "public"}), 1);
    EXPECT_FALSE(fs::exists(folder / "damaged"));
}

TEST_F(ArchiveTool, UnpacksNothingOfAnArchiveThatReachesOutside)
{
    test::writeFile(folder / "a.qvarc", test::plainArchive({{"a", "1"}, {"z/../../x", "2"}}));
    EXPECT_EQ(run("unpack", {"a.qvarc", "to"}), 1);
    EXPECT_FALSE(fs::exists(folder / "to") || fs::exists(folder / "x"));
}

TEST_F(ArchiveTool, AFailureLeavesTheFormerFile)
{
    test::writeFile(folder / "a.qvmf", "former");
    EXPECT_EQ(run("seal", {"missing", "a.qvmf", "private"}), 1);
    EXPECT_EQ(test::readFile(folder / "a.qvmf"), "former");
    EXPECT_FALSE(fs::exists(folder / "a.qvmf.new"));
}

TEST_F(ArchiveTool, ThePrivateKeyIsItsOwnersAndIsNeverOverwritten)
{
    const auto key = test::readFile(folder / "private");
    EXPECT_EQ(fs::status(folder / "private").permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(run("keys", {"private", "other"}), 1);
    EXPECT_EQ(test::readFile(folder / "private"), key);
}

TEST_F(ArchiveTool, WrongUsageIsToldFromAFailure)
{
    EXPECT_EQ(archivetool::run({}, output, output), 2);
    EXPECT_EQ(run("shred", {"a"}), 2);
    EXPECT_EQ(run("seal", {"a", "b"}), 2);
    EXPECT_EQ(run("pack", {"a", "b", "c", "d"}), 2);
}
