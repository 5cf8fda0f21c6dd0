// Remembers the indexes and the decrypted file keys of archives. This makes it much faster to open an archive again.
// Doesn't keep any file open. Thread-safe.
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

/// The keys are the paths of the files in an archive. They begin with the path of the archive itself, as in
/// "/x/Violins.qvarc/C3.qvsound". The values are the offset and the size of each file.
using FullPathIndex = std::map<std::string, std::pair<std::uint64_t, std::uint64_t>>;

class ArchiveTable
{
public:
    using SourceFactory = std::function<std::shared_ptr<FileSource>(const std::string& path)>;

    /// Describes how to open an archive. If `key` is null, the key from rememberKey() is used.
    struct Access
    {
        SourceFactory openSource;
        KeyHandle key = nullptr;
        bool verifyIntegrity = false;
        bool cacheBlocks = false;
    };

    FileReader Open(const ArchivePath& path, const Access& access);

    /// Returns the index of the archive, with `prefix` before each name.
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

    std::mutex slotsMutex; ///< Only locked while a slot is looked up, never while a file is read.
    std::unordered_map<std::string, std::shared_ptr<Slot>> slots;
};

} // namespace securefilesystem
