// Read access by path to plain files and to files inside archives and containers. Any thread.
#pragma once

#include "ArchiveTable.h"
#include "OpenedFile.h"
#include "SecureFileErrors.h"

namespace securefilesystem
{

/// Plain files are read through a `PlainSource`, archives through an `ArchiveSource`. Each variant has its own table
/// of known archives; the keys are common to all.
template <typename PlainSource, typename ArchiveSource, bool cacheBlocks>
class SecureFilesystem : public FileOperations
{
public:
    static KeyHandle DepositPublicKey(ByteView publicKey) { return depositKey(publicKey); }

    /// Without a key, a container is opened with the one that `rememberKey` was given for it. `verifyIntegrity` hashes
    /// the whole container first. Throws FileNotFoundError for a plain file that can't be opened and for a name that
    /// the archive lacks, KeyError for a wrong key, FileAccessError for an archive that is missing or damaged.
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

    /// Larger texts and pictures are none, or are meant to fill the memory.
    static constexpr std::uint64_t largestWholeFile = 50'000'000;

    /// Opens, reads and closes. Throws like `OpenFile`, and FileAccessError for a file that is too large.
    static std::string ReadWholeFile(const std::string& path, KeyHandle key = nullptr)
    {
        const auto file = OpenFile(path, key);
        if (GetSize(file) > largestWholeFile)
            throw FileAccessError("Can't read " + path + ": it is larger than 50 MB.");
        std::string bytes(GetSize(file), '\0');
        Read(file, bytes.data(), bytes.size());
        return bytes;
    }

    /// The index of the archive that `path` runs through, its keys spelled as `path` spells the archive; empty for a
    /// plain file. Never null. Throws like `OpenFile`.
    static std::shared_ptr<const FullPathIndex> GetArchiveIndex(const std::string& path, KeyHandle key = nullptr)
    {
        const auto location = splitArchivePath(path);
        if (location.entry.empty())
            return std::make_shared<const FullPathIndex>();
        return Table().GetIndex(location.file, spellArchivePrefix(path, location), MakeAccess(key, false, {}));
    }

    /// Forgets this variant's known archives, so that each is opened afresh. Open files and keys are not affected.
    static void Purge() { Table().Purge(); }

private:
    static ArchiveTable& Table()
    {
        // Never destroyed: a host may end the process while streaming threads still open files.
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

/// For mic-position files, patch texts and images. Purged after every load.
using MetadataFilesystem = SecureFilesystem<Sampler::QvMFStreamFileReader, Sampler::QvMFStreamFileReader, false>;

/// The engine's. It has its own table so that loading one instrument doesn't cost those that play their indexes.
using StreamingFilesystem = SecureFilesystem<Sampler::QvMFStreamFileReader, PooledFileReader, true>;

} // namespace securefilesystem
