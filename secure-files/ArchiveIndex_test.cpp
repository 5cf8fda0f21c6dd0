#include "ArchiveIndex.h"

#include "testing/TestArchives.h"

#include <gtest/gtest.h>

#include <random>

using namespace securefilesystem;
using namespace securefilesystem::archive;
using namespace std::string_literals;

namespace
{

const test::ArchiveFiles threeFiles{{"c", "12345"}, {"a", ""}, {"bb", "123"}};

ArchiveIndex scan(std::string bytes)
{
    test::MemorySource archive(std::move(bytes));
    return ScanArchive(archive);
}

std::string recordsOf(const test::ArchiveFiles& files)
{
    return MakeIndexRecords(scan(test::plainArchive(files)));
}

} // namespace

TEST(ArchiveIndex, AScanFindsAllFilesAndUsesTheLaterOneIfTwoHaveTheSamePath)
{
    EXPECT_EQ(scan(test::plainArchive({})), ArchiveIndex());
    EXPECT_EQ(scan(test::plainArchive({{"a", "1"}, {"x\\y", "22"}, {"a", "333"}})),
              (ArchiveIndex{{"a", {35, 3}}, {"x/y", {20, 2}}}));
}

TEST(ArchiveIndex, ACutArchiveIsAnErrorUnlessTheCutLiesBetweenTwoFiles)
{
    const auto bytes = test::plainArchive(threeFiles);
    const std::map<std::size_t, std::size_t> filesAtBorder{{8, 0}, {24, 1}, {35, 2}};
    for (std::size_t size = 0; size < bytes.size(); ++size)
        if (filesAtBorder.contains(size))
            EXPECT_EQ(scan(bytes.substr(0, size)).size(), filesAtBorder.at(size));
        else
            EXPECT_THROW(scan(bytes.substr(0, size)), FileAccessError) << size;
}

TEST(ArchiveIndex, IndexEntriesOfDamagedArchivesNeverPointOutsideTheArchive)
{
    const auto records = recordsOf(threeFiles);
    const auto bytes = test::plainArchive(threeFiles);
    std::mt19937 random(1);
    const auto damage = [&](std::string text)
    {
        for (auto count = random() % 4; count > 0; --count)
            text[random() % text.size()] = static_cast<char>(random() % 2 == 0 ? 0xFF : random());
        return text;
    };

    for (int round = 0; round < 20'000; ++round)
    {
        test::MemorySource archive(damage(bytes));
        try
        {
            const auto parsed = TryParseArchiveIndex(damage(records), archive);
            for (const auto& [path, data] : parsed ? *parsed : ScanArchive(archive))
                ASSERT_TRUE(data.offset <= bytes.size() && data.size <= bytes.size() - data.offset) << round;
        }
        catch (const FileAccessError&)
        {
        }
    }
}

TEST(ArchiveIndex, RecordsAreLittleEndianAndHoldTheFileNameOnly)
{
    EXPECT_EQ(MakeIndexRecords({{"folder/xy", {0x0108, 3}}}), "\x08\1\0\0\0\0\0\0\3\0\0\0\0\0\0\0\2\0\0\0\0\0\0\0xy"s);
}

TEST(ArchiveIndex, OnlyRecordsThatMatchTheArchiveAreAccepted)
{
    test::MemorySource archive(test::plainArchive(threeFiles));
    const auto records = recordsOf(threeFiles);
    EXPECT_EQ(TryParseArchiveIndex(records, archive), ScanArchive(archive));

    const std::pair<const char*, std::string> foreign[]{
        {"none", ""},
        {"cut in a name", records.substr(0, records.size() - 1)},
        {"bytes left over", records + "x"},
        {"first record missing", records.substr(25)},
        {"of a shorter archive", recordsOf({threeFiles[0], threeFiles[1]})},
        {"of a longer archive", recordsOf({threeFiles[0], threeFiles[1], threeFiles[2], {"d", ""}})},
        {"of an equally long one", recordsOf({threeFiles[2], threeFiles[1], threeFiles[0]})},
        {"a size that wraps round", MakeIndexRecords({{"c", {8, UINT64_MAX - 5}}, {"a", {13, 11}}, {"bb", {35, 3}}})}};
    for (const auto& [what, other] : foreign)
        EXPECT_FALSE(TryParseArchiveIndex(other, archive)) << what;
}
