// Opens and reads files by their path. They can be plain files, or files inside archives and containers. Thread-safe.
#pragma once

#include "ArchiveTable.h"
#include "OpenedFile.h"
#include "SecureFileErrors.h"

namespace securefilesystem
{

/// Reads plain files through a `PlainSource`, and archives through an `ArchiveSource`. Each instantiation of this
/// template has its own `ArchiveTable`, but all of them share the same keys.
template <typename PlainSource, typename ArchiveSource, bool cacheBlocks>
class SecureFilesystem : public FileOperations
{
public:
    static KeyHandle DepositPublicKey(ByteView publicKey) { return depositKey(publicKey); }

    /// `key` opens an archive that is inside an encrypted container. If it is null, uses the key that rememberKey() has
    /// received for this archive. If `verifyIntegrity` is true, checks the whole encrypted archive for damage first.
    ///
    /// Throws `FileNotFoundError` if a plain file can't be opened or if an archive doesn't contain the file, `KeyError`
    /// if the key is wrong, and `FileAccessError` if the archive is missing or damaged.
    static FileHandle OpenFile(const std::string& path, KeyHandle key = nullptr, bool verifyIntegrity = false,
                               const std::string& sourceArgument = {})
    {
        const auto location = splitArchivePath(path);
        if (!location.entry.empty())
            return std::make_shared<OpenedFile>(
                Table().Open(location, MakeAccess(key, verifyIntegrity, sourceArgument)));

        const auto source = std::make_shared<PlainSource>(location.file, sourceArgument);
        return std::make_shared<OpenedFile>(FileReader(source, 0, source->GetSize(), cacheBlocks));
    }

    /// The size limit for ReadWholeFile(). Texts and pictures are never larger than this. A larger file is damaged or
    /// malicious, and could fill the memory.
    static constexpr std::uint64_t largestWholeFile = 50'000'000;

    /// Returns the content of a file. Throws the same exceptions as OpenFile(), and `FileAccessError` if the file is
    /// too large.
    static std::string ReadWholeFile(const std::string& path, KeyHandle key = nullptr)
    {
        const auto file = OpenFile(path, key);
        if (GetSize(file) > largestWholeFile)
            throw FileAccessError("Can't read " + path + ": it is larger than 50 MB.");
        std::string bytes(GetSize(file), '\0');
        Read(file, bytes.data(), bytes.size());
        return bytes;
    }

    /// `path` is the path of a file inside an archive. Returns a list of all files in this archive. Their paths begin
    /// with the path of the archive, as it is written in `path`. If `path` doesn't lead into an archive, the list is
    /// empty. Never returns null. Throws `KeyError` and `FileAccessError` for the same reasons as OpenFile().
    static std::shared_ptr<const FullPathIndex> GetArchiveIndex(const std::string& path, KeyHandle key = nullptr)
    {
        const auto location = splitArchivePath(path);
        if (location.entry.empty())
            return std::make_shared<const FullPathIndex>();
        return Table().GetIndex(location.file, getArchivePrefix(path, location), MakeAccess(key, false, {}));
    }

    /// Clears the table of archives, so that each archive is read again when it is opened the next time. Open files and
    /// keys aren't affected.
    static void Purge() { Table().Purge(); }

private:
    static ArchiveTable& Table()
    {
        // Never destroyed, because a host may end the process while streaming threads are still opening files.
        static auto& table = *new ArchiveTable;
        return table;
    }

    static ArchiveTable::Access MakeAccess(KeyHandle key, bool verifyIntegrity, const std::string& sourceArgument)
    {
        const auto openSource = [sourceArgument](const std::string& path)
        { return std::make_shared<ArchiveSource>(path, sourceArgument); };
        return {openSource, key, verifyIntegrity, cacheBlocks};
    }
};

/// For mic-position files, SFZ files and images. Its table of archives is cleared each time a mic-position file has
/// been loaded.
using MetadataFilesystem = SecureFilesystem<Sampler::QvMFStreamFileReader, Sampler::QvMFStreamFileReader, false>;

/// For the engine. It has its own table of archives, so that loading an instrument doesn't clear the data of the
/// instruments that are playing.
using StreamingFilesystem = SecureFilesystem<Sampler::QvMFStreamFileReader, PooledFileReader, true>;

} // namespace securefilesystem
