// The archives that one variant of the file system knows: their file keys and indexes, so that only the first opening
// pays for RSA and the scan. The table holds no file open. Any thread.
#pragma once

#include "ArchiveIndex.h"
#include "ArchivePath.h"
#include "FileReader.h"
#include "FileSources.h"
#include "KeyTable.h"

#include <functional>
#include <mutex>
#include <unordered_map>

namespace securefilesystem
{

/// From the full path of each file of an archive to its offset and size.
using FullPathIndex = std::map<std::string, std::pair<std::uint64_t, std::uint64_t>>;

class ArchiveTable
{
public:
    using SourceFactory = std::function<std::shared_ptr<FileSource>(const std::string& path)>;

    /// How archives are opened. Without a key, the remembered one is used.
    struct Access
    {
        SourceFactory openSource;
        KeyHandle key = nullptr;
        bool verifyIntegrity = false;
        bool cacheBlocks = false;
    };

    FileReader Open(const ArchivePath& path, const Access& access);

    /// The archive's index with `prefix` in front of every name.
    std::shared_ptr<const FullPathIndex> GetIndex(const std::string& archivePath, const std::string& prefix,
                                                  const Access& access);

    void Purge();

private:
    struct KnownArchive;
    class Slot;
    struct OpenArchive;

    OpenArchive Find(const std::string& archivePath, const Access& access);
    std::shared_ptr<KnownArchive> GetKnownArchive(const std::string& archivePath,
                                                  const std::shared_ptr<FileSource>& file, const Access& access);
    std::shared_ptr<Slot> GetSlot(const std::string& archivePath);
    archive::ArchiveIndex ReadIndex(const std::string& archivePath, ByteSource& content, const Access& access);
    std::optional<std::string> ReadIndexRecords(const std::string& archivePath, const Access& access);

    std::mutex slotsMutex; ///< Held for a look-up only, never over a read.
    std::unordered_map<std::string, std::shared_ptr<Slot>> slots;
};

} // namespace securefilesystem
