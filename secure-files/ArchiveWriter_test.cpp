/*
 * Checks the writer against exact bytes, wrong calls, a missing call to Finish() and a disk that
 * fills up. The expected results are literal bytes, archives from the test helpers, or what is
 * found when the output is read back. To fail at a chosen byte, FillingDisk takes the place of the
 * output, and writeTwoFiles() runs the same steps with and without it.
 */
#include "ArchiveWriter.h"

#include "testing/TestArchives.h"

#include <gtest/gtest.h>

#include <fstream>

using namespace securefilesystem;
using namespace std::string_literals;
using archive::ArchiveWriter;
using container::SecureFileWriteHelper;

namespace
{

/// Simulates a disk that gets full and rejects the data once. After that, it accepts data again, as if files had been
/// deleted.
struct FillingDisk : std::streambuf
{
    explicit FillingDisk(std::size_t freeBytes) : room(freeBytes) {}

    std::streamsize xsputn(const char* data, std::streamsize length) override
    {
        // With 3 bytes of room, a write of 5 stores 3 and returns 3, which the stream treats as a
        // failure. After that, the room is practically unlimited.
        const auto count = std::min<std::size_t>(length, room);
        room = count < static_cast<std::size_t>(length) ? SIZE_MAX : room - count;
        bytes.append(data, count);
        return static_cast<std::streamsize>(count);
    }

    std::size_t room;
    std::string bytes;
};

void writeTwoFiles(std::ostream& output, const test::KeyPair& keys)
{
    SecureFileWriteHelper container(output, keys.privateKey);
    auto writer = ArchiveWriter::MakeFromWriterClass(container, true);
    writer.StartFileInArchive("a").Write("first", 5);
    // Erases the error state of the stream. A failure during the first file must still make a
    // later call throw.
    output.clear();
    writer.AddFile("b", "second");
    writer.Finish();
}

} // namespace

TEST(ArchiveWriter, WritesTheDocumentedBytes)
{
    // The `s` suffix keeps the zero bytes, at which a plain literal would end.
    EXPECT_EQ(test::plainArchive({{"a/b", "xy"}, {"c", ""}}), "ZRDA\0\0\0\1"
                                                              "xy\0\0\0\0\0\0\0\2a/b\0\3"
                                                              "\0\0\0\0\0\0\0\0c\0\1"s);
    std::ostringstream output;
    ArchiveWriter::MakeFromOutputStream(output, false).Finish();
    EXPECT_EQ(output.str(), "");
}

TEST(ArchiveWriter, InvalidCallsAreRejectedAndDoNotDamageTheArchive)
{
    std::ostringstream output;
    auto writer = ArchiveWriter::MakeFromOutputStream(output, true);
    for (const auto* path : {"/a", "\\a", "C:\\a", ""})
        EXPECT_THROW(writer.AddFile(path, "x"), RelativePathError) << path;
    // One byte more than a 16-bit length can hold.
    EXPECT_THROW(writer.AddFile(std::string(65536, 'a'), "x"), WriteError);
    EXPECT_THROW(writer.WriteToFileInArchive("x", 1), ProxyDisconnectedError);

    auto file = writer.StartFileInArchive("a");
    writer.WriteToFileInArchive("xy", 2);
    EXPECT_THROW(writer.AddFile("b", "x"), ProxyCreationError);
    EXPECT_THROW(writer.FinalizeFileInArchive(1, "a"), WriteError);
    writer.FinalizeFileInArchive(file.GetByteCount(), file.GetPath());

    const auto next = writer.StartFileInArchive("b");
    // Refused although a file is open, because these bytes would end up in "b".
    EXPECT_THROW(file.Write("x", 1), ProxyDisconnectedError);
    writer.Finish();
    EXPECT_EQ(output.str(), test::plainArchive({{"a", "xy"}, {"b", ""}}));
}

TEST(ArchiveWriter, DestructorsCompleteUnfinishedArchives)
{
    const test::KeyPair keys;
    std::ostringstream output;
    std::optional<ArchiveWriter::FileProxy> outlivesItsWriter;
    {
        // Declared before the writer and so destroyed after it, because the record of "b" is only
        // written when the writer is destroyed.
        SecureFileWriteHelper container(output, keys.privateKey);
        auto writer = ArchiveWriter::MakeFromWriterClass(container, true);
        writer.StartFileInArchive("a").Write("x", 1);
        outlivesItsWriter.emplace(writer.StartFileInArchive("b"));
        outlivesItsWriter->Write("yz", 2);
    }
    EXPECT_THROW(outlivesItsWriter->Write("x", 1), ProxyDisconnectedError);

    container::SecureFileReadHelper content(std::make_shared<test::MemorySource>(output.str()), keys.publicKey);
    EXPECT_TRUE(content.VerifyIntegrity());
    // The header takes 8 bytes. Then "a" has 1 byte of content and a record of 8 + 1 + 2 bytes, so
    // "b" begins at 8 + 1 + 11 = 20.
    EXPECT_EQ(archive::ScanArchive(content), (archive::ArchiveIndex{{"a", {8, 1}}, {"b", {20, 2}}}));
}

TEST(ArchiveWriter, AFullDiskCausesAnErrorAndLeavesNoValidContainer)
{
    const test::KeyPair keys;
    std::ostringstream whole;
    writeTwoFiles(whole, keys);

    for (std::size_t room = 0; room < whole.view().size(); ++room)
    {
        FillingDisk disk(room);
        std::ostream output(&disk);
        // Streams report errors by flags or by exceptions, so the runs alternate between both.
        output.exceptions(room % 2 == 0 ? std::ios::goodbit : std::ios::badbit);
        EXPECT_THROW(writeTwoFiles(output, keys), WriteError) << room;

        test::MemorySource written(disk.bytes);
        EXPECT_THROW(container::UnsealContainer(written, keys.publicKey), FileAccessError) << room;
    }
}

TEST(ArchiveWriter, FinishReportsAFullDiskDespiteBuffering)
{
    std::ofstream output("/dev/full", std::ios::binary);
    auto writer = ArchiveWriter::MakeFromOutputStream(output, true);
    // These 20 bytes fit into the buffer of the stream, so the error only appears when Finish()
    // flushes it.
    writer.AddFile("a", "x");
    EXPECT_THROW(writer.Finish(), WriteError);
}
