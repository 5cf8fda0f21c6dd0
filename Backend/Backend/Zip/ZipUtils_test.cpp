/*
 * Checks unpacking with small archives that the tests build themselves. The fixture packs files
 * with minizip, and several tests then change bytes of the archive to imitate damage or false
 * sizes. Extraction runs through one helper that turns an `UnzipError` into a short text, so a
 * test compares this text first and then looks at the destination folder. The archive and the
 * destination lie side by side in a temporary folder that belongs to a single test.
 */
#include "Backend/Zip/ZipUtils.h"

#include "support/FileSizeLimit.h"
#include "support/Files.h"
#include "testing/TestArchives.h"

#include <gmock/gmock.h>
#include <minizip/zip.h>

using namespace Sampler;
using namespace std::string_literals;
namespace fs = std::filesystem;

namespace
{

struct Unzip : testing::Test
{
    /// Creates the archive from these files, and returns its bytes.
    std::string pack(const test::ArchiveFiles& files, int method = Z_DEFLATED) const
    {
        const auto zip = zipOpen64(archive.c_str(), APPEND_STATUS_CREATE);
        for (const auto& [name, content] : files)
        {
            zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, method, Z_BEST_SPEED);
            zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size()));
            zipCloseFileInZip(zip);
        }
        // Closing writes the central directory, so the archive can't be read back before this.
        zipClose(zip, nullptr);
        return test::readFile(archive);
    }

    /// Creates an archive that claims that each of its files has this size. `size` has to consist of eight bytes, like
    /// all sizes in the ZIP64 format.
    void packWithSize64(const std::string& size, const test::ArchiveFiles& files = {{"a", "content"}}) const
    {
        // The field has the id 1 and 16 bytes of data (octal 20): the claimed size, then the
        // packed size of 7 bytes, which is the length of "content". So each file has to be stored
        // uncompressed and be 7 bytes long.
        const auto zip64Field = "\1\0\20\0"s + size + "\7\0\0\0\0\0\0\0"s;
        auto bytes = pack(files, 0);
        for (auto header = bytes.find("PK\1\2"); header != bytes.npos; header = bytes.find("PK\1\2", header + 1))
        {
            // Both 32-bit sizes become 0xffffffff, which tells the reader to take the sizes from
            // the ZIP64 field.
            bytes.replace(header + 20, 8, 8, '\xff');
            bytes[header + 30] = static_cast<char>(zip64Field.size());
            // The extra field follows the 46 fixed bytes and the name, so 47 is only right for
            // names of one character.
            bytes.insert(header + 47, zip64Field);
            // The central directory grows by 20 bytes per file. Only the lowest byte of its size
            // is adjusted, which is enough for a few files: two take 2 * (47 + 20) = 134 bytes.
            bytes[bytes.find("PK\5\6") + 12] += static_cast<char>(zip64Field.size());
        }
        test::writeFile(archive, bytes);
    }

    /// Extracts the archive, and returns the error message without the path of the archive. Returns an empty string on
    /// success.
    std::string failure() const
    {
        try
        {
            ZipUtils::unzip(archive, destination);
            return {};
        }
        catch (const UnzipError& error)
        {
            // Other exceptions, such as `std::filesystem::filesystem_error`, aren't caught here
            // and fail the test.
            EXPECT_THAT(error.what(), testing::StartsWith(archive));
            const auto problem = std::string(error.what()).substr(archive.size());
            return problem.substr(0, problem.find('\n'));
        }
    }

    // Has to be declared before the two paths, because their initialisers use it.
    test::TempDir folder;
    std::string archive = folder / "a.zip";
    fs::path destination = folder / "to";
};

} // namespace

TEST_F(Unzip, ExtractsFilesAndFoldersAndOverwritesExistingFiles)
{
    const auto large = test::randomBytes(100'000);
    // 255 + 1 + 255 = 511 characters, one less than the path that is refused as too long in a test
    // below.
    const auto longName = std::string(255, 'a') + "/" + std::string(255, 'b');
    // The old text is longer than the new one, so remains of it would show if the file weren't
    // truncated.
    test::writeFile(destination / "there/old", "a longer text");
    pack({{"a/b/large", large}, {"there/", ""}, {"there/old", "new"}, {"folder\\", ""}, {longName, ""}});

    EXPECT_EQ(failure(), "");
    EXPECT_EQ(test::readFile(destination / "a/b/large"), large);
    EXPECT_EQ(test::readFile(destination / "there/old"), "new");
    EXPECT_TRUE(fs::is_directory(destination / "folder"));
    EXPECT_TRUE(fs::is_regular_file(destination / longName));
}

TEST_F(Unzip, ReadsSizesInTheZip64Format)
{
    packWithSize64("\7\0\0\0\0\0\0\0"s);
    EXPECT_EQ(failure(), "");
    EXPECT_EQ(test::readFile(destination / "a"), "content");
}

TEST_F(Unzip, ImpossibleSizesAndSumsOfSizesAreRefused)
{
    // The bytes are little-endian, so each file claims 2^63 bytes. The sum of both is 2^64, which
    // would wrap around to 0 in 64 bits and seem to fit on the disk.
    packWithSize64("\0\0\0\0\0\0\0\x80"s, {{"a", "content"}, {"b", "content"}});
    EXPECT_EQ(failure(), " is damaged: its files would be larger than any disk.");
    EXPECT_FALSE(fs::exists(destination));
}

TEST_F(Unzip, AnEmptyArchiveCreatesNothing)
{
    pack({});
    EXPECT_EQ(failure(), "");
    EXPECT_FALSE(fs::exists(destination));
}

TEST_F(Unzip, ArchivesThatContainUnsafeOrTooLongPathsCreateNothing)
{
    const auto tooLong = std::string(255, 'a') + "/" + std::string(254, 'b') + "/c";
    for (const auto& name : {std::string("../x"), std::string("a\\..\\..\\x"), folder / "x", tooLong})
    {
        // The harmless file comes first, so it would be extracted if names were only checked one
        // at a time during extraction.
        pack({{"harmless", "1"}, {name, "2"}});
        EXPECT_NE(failure(), "") << name;
        // The one entry is the archive itself. Neither the destination nor an escaped "x" may
        // appear beside it.
        EXPECT_EQ(std::distance(fs::directory_iterator(folder.path()), {}), 1) << name;
    }
}

TEST_F(Unzip, AMissingOrCutArchiveIsNotValid)
{
    EXPECT_EQ(failure(), " not found or is not valid.");
    const auto bytes = pack({{"a", "content"}});
    // The cuts leave an empty file, a part of the first entry, and an archive without its 22-byte
    // end record.
    for (const auto size : {std::size_t{0}, std::size_t{35}, bytes.size() - 22})
    {
        test::writeFile(archive, bytes.substr(0, size));
        EXPECT_EQ(failure(), " not found or is not valid.") << size;
    }
}

TEST_F(Unzip, AWrongChecksumIsAnError)
{
    // Without compression, "content" can be found in the bytes, and the changed letter leaves all
    // sizes intact.
    auto bytes = pack({{"a", "content"}}, 0);
    bytes[bytes.find("content")] = 'k';
    test::writeFile(archive, bytes);
    EXPECT_EQ(failure(), " error: -7");
}

TEST_F(Unzip, DamagedArchivesNeverExtractWrongContentWithoutAnError)
{
    const std::string content(300, 'x');
    const auto bytes = pack({{"a", content}});
    for (std::size_t offset = 0; offset < bytes.size(); ++offset)
    {
        auto damaged = bytes;
        damaged[offset] ^= 0x02;
        test::writeFile(archive, damaged);
        // Otherwise, a file from the previous round could be mistaken for the result of this one.
        fs::remove_all(destination);
        if (failure().empty())
        {
            // The name isn't fixed, because the flipped bit may be in it: "a" would become "c".
            EXPECT_EQ(test::readFile(*fs::directory_iterator(destination)), content) << offset;
        }
    }
}

TEST_F(Unzip, AnEntryShorterThanItClaimsIsAnError)
{
    auto bytes = pack({{"a", "content"}});
    // The unpacked size is at offset 22 of the local header and at offset 24 of the central one.
    // Both go from 7 to 8, so they still agree with each other.
    for (const auto sizeOffset : {std::size_t{22}, bytes.find("PK\1\2") + 24})
        ++bytes[sizeOffset];
    test::writeFile(archive, bytes);
    EXPECT_EQ(failure(), " error: -21");
}

TEST_F(Unzip, AnEntryIsNotExtractedBeyondItsDeclaredSize)
{
    auto bytes = pack({{"a", std::string(1'000'000, 'x')}});
    for (const auto sizeOffset : {std::size_t{22}, bytes.find("PK\1\2") + 24})
        bytes.replace(sizeOffset, 4, "\x0a\0\0\0"s);
    test::writeFile(archive, bytes);
    EXPECT_EQ(failure(), " error: -21");
    EXPECT_LE(fs::file_size(destination / "a"), 10u);
}

TEST_F(Unzip, AFullDiskIsAnError)
{
    pack({{"a", std::string(200, 'x')}});
    // The comma operator keeps the temporary limit alive while `failure()` runs. It ends with this
    // statement, and the archive was written before it began.
    const auto problem = (test::FileSizeLimit(100), failure());
    EXPECT_EQ(problem, " could not write destination file: File too large");
}

TEST_F(Unzip, ArchivesThatDoNotFitOnTheDiskAreRefused)
{
    // 2^56 bytes: a possible size, unlike the one in the test of impossible sizes, but more than
    // the disk has free.
    packWithSize64("\0\0\0\0\0\0\0\1"s);
    EXPECT_THAT(failure(), testing::StartsWith(" needs "));
    EXPECT_FALSE(fs::exists(destination));
}

TEST_F(Unzip, AFileWithTheSameNameAsAFolderIsAnError)
{
    pack({{"a/", ""}, {"a", "content"}});
    EXPECT_EQ(failure(), " could not open destination file.");
}
