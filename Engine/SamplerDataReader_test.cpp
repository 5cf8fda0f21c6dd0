#include "SamplerDataReader.h"

#include "KeyTable.h"
#include "support/Files.h"
#include "testing/TestArchives.h"

#include <gtest/gtest.h>

using Sampler::SamplerDataReader;

namespace
{

struct DataReader : testing::Test
{
    DataReader()
    {
        test::writeFile(folder / "a.qvarc", test::sealedArchive({{"s", "12345"}, {"t", "67"}}, keys));
        test::writeFile(folder / "locked.qvarc", test::sealedArchive({{"s", "1"}}, keys));
        test::writeFile(folder / "plain", "abc");
        securefilesystem::rememberKey(folder / "a.qvarc", keys.publicText());
    }

    test::TempDir folder;
    test::KeyPair keys;
    std::string prefix = folder / "a.qvmeta/Patches/..\\..\\a.qvarc\\";
    Sampler::SamplerDataReaderProvider provider;
};

int liveBlocks = 0;

const velmo_memory_functions countingMemory{[](uint64_t size, void*) { return ++liveBlocks, std::malloc(size); },
                                            [](void* block, void*) { --liveBlocks, std::free(block); }};

} // namespace

TEST_F(DataReader, TheFunctionTableMeetsTheEnginesRequirementsAndNeverThrows)
{
    const auto table = *provider.getFunctions();
    void* reader = table.create_instance(&countingMemory, table.user_data);
    EXPECT_EQ(liveBlocks, 1);
    char bytes[8]{};

    ASSERT_TRUE(table.open(reader, (prefix + "s").c_str()));
    EXPECT_EQ(table.get_size(reader), 5u);
    EXPECT_FALSE(table.seek(reader, 6));
    EXPECT_TRUE(table.seek(reader, 2));
    EXPECT_EQ(table.read(reader, bytes, 7, false), 3);
    EXPECT_STREQ(bytes, "345");
    EXPECT_EQ(table.get_position(reader), 5u);
    EXPECT_EQ(table.read(reader, bytes, 7, true), 0);

    for (const auto& path : {std::string(), prefix + "missing", folder / "locked.qvarc/s", folder / "gone.qvarc/s"})
        EXPECT_FALSE(table.open(reader, path.c_str())) << path;
    EXPECT_EQ(table.read(reader, bytes, 1, true), velmo_read_error);
    EXPECT_FALSE(table.seek(reader, 0));
    EXPECT_EQ(table.get_size(reader), 0u);
    table.close(reader);

    ASSERT_TRUE(table.open(reader, (folder / "plain").c_str()));
    test::writeFile(folder / "plain", "");
    EXPECT_EQ(table.read(reader, bytes, 3, true), velmo_read_error);
    table.free_instance(reader, &countingMemory);
    EXPECT_EQ(liveBlocks, 0);

    const velmo_memory_functions noMemory{[](uint64_t, void*) -> void* { return nullptr; }};
    EXPECT_EQ(table.create_instance(&noMemory, table.user_data), nullptr);
}

TEST_F(DataReader, OpenReturnsFalseIfAFileIsMissingAndThrowsIfAnArchiveIsUnreadable)
{
    SamplerDataReader reader(provider);
    EXPECT_FALSE(reader.open(prefix + "missing"));
    EXPECT_FALSE(reader.open(folder / "missing"));
    EXPECT_THROW(reader.open(folder / "locked.qvarc/s"), std::runtime_error);
    EXPECT_THROW(reader.open(folder / "gone.qvarc/s"), std::runtime_error);
}

TEST_F(DataReader, TheArchiveIndexIsCachedAndUsesTheSpellingOfTheRequestedPath)
{
    for (const auto& spelling : {prefix, folder / "a.qvarc/"})
    {
        const auto index = SamplerDataReader::getArchiveIndex(spelling + "s");
        EXPECT_EQ(*index, (SamplerDataReader::ArchiveIndex{{spelling + "s", {8, 5}}, {spelling + "t", {24, 2}}}));
        EXPECT_EQ(SamplerDataReader::getArchiveIndex(spelling + "t"), index);
    }
    EXPECT_TRUE(SamplerDataReader::getArchiveIndex(folder / "plain")->empty());
    EXPECT_TRUE(SamplerDataReader::getArchiveIndex(folder / "locked.qvarc/s")->empty());
}
