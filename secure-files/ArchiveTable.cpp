#include "ArchiveTable.h"

#include "DriveTimeLimit.h"
#include "Drives.h"
#include "SecureFileReadHelper.h"

#include <atomic>
#include <chrono>

namespace securefilesystem
{

using namespace std::chrono_literals;

/// An archive that was opened before. It doesn't change after it was added to the table, except for data that is only
/// calculated when it is needed.
struct ArchiveTable::KnownArchive
{
    FileIdentity identity;
    KeyHandle key = nullptr;
    std::optional<container::UnsealedContainer> container; ///< Empty if the archive isn't in a container.
    archive::ArchiveIndex index;

    std::atomic<bool> verified = false;
    std::mutex spellingsMutex;
    /// The results of GetIndex(). The keys are the different ways in which callers have written the path of this
    /// archive.
    std::map<std::string, std::shared_ptr<const FullPathIndex>> spellings;

    std::shared_ptr<ByteSource> MakeContent(const std::shared_ptr<FileSource>& file) const
    {
        if (container)
            return std::make_shared<container::SecureFileReadHelper>(file, *container);
        return file;
    }

    void Verify(const std::shared_ptr<FileSource>& file)
    {
        if (container && !verified && !container::SecureFileReadHelper(file, *container).VerifyIntegrity())
            throw FileAccessError("The content of the container is damaged.");
        verified = true;
    }
};

/// The place in the table for one path. If several threads open an unknown archive at the same time, the first one
/// reads the archive, and the others wait here.
class ArchiveTable::Slot
{
public:
    /// Waits until no other thread is reading this archive. Throws `FileAccessError` if the drive doesn't respond, or
    /// if the `DriveTimeLimit` of this thread is reached.
    std::unique_lock<std::timed_mutex> Lock(const std::string& archivePath)
    {
        std::unique_lock lock(mutex, std::defer_lock);
        auto* const timeLimit = Sampler::DriveTimeLimit::ofThisThread();
        const auto patience = timeLimit == nullptr ? 1s : isGivenUp ? 0ms : timeLimit->getPatience();
        // Don't use `try_lock_for`, because the thread sanitizer of GCC 12 doesn't support it.
        while (!lock.try_lock_until(std::chrono::system_clock::now() + patience))
        {
            if (timeLimit == nullptr && Sampler::isDriveThere(archivePath))
                continue;
            if (timeLimit != nullptr)
                timeLimit->giveUp();
            isGivenUp = true;
            throw FileAccessError(Sampler::driveProblem);
        }
        isGivenUp = false;
        return lock;
    }

    std::shared_ptr<KnownArchive> archive;

private:
    std::timed_mutex mutex;
    /// True if a thread has given up waiting for this archive. Until the archive is free again, threads with a
    /// `DriveTimeLimit` don't wait for it at all.
    std::atomic<bool> isGivenUp = false;
};

struct ArchiveTable::OpenArchive
{
    std::shared_ptr<FileSource> file;
    std::shared_ptr<KnownArchive> known;
};

FileReader ArchiveTable::Open(const ArchivePath& path, const Access& access)
{
    const auto [file, known] = Find(path.file, access);
    const auto entry = known->index.find(path.entry);
    if (entry == known->index.end())
        throw FileNotFoundError(path.file + " doesn't contain the file " + path.entry + ".");
    return {known->MakeContent(file), entry->second.offset, entry->second.size, access.cacheBlocks};
}

std::shared_ptr<const FullPathIndex> ArchiveTable::GetIndex(const std::string& archivePath, const std::string& prefix,
                                                            const Access& access)
{
    const auto known = Find(archivePath, access).known;
    const std::scoped_lock lock(known->spellingsMutex);
    auto& spelled = known->spellings[prefix];
    if (!spelled)
    {
        FullPathIndex index;
        for (const auto& [name, data] : known->index)
            index.emplace_hint(index.end(), prefix + name, std::pair(data.offset, data.size));
        spelled = std::make_shared<const FullPathIndex>(std::move(index));
    }
    return spelled;
}

void ArchiveTable::Purge()
{
    decltype(slots) forgotten; // Destroy the old table after the lock is released.
    const std::scoped_lock lock(slotsMutex);
    forgotten.swap(slots);
}

ArchiveTable::OpenArchive ArchiveTable::Find(const std::string& archivePath, const Access& access)
{
    try
    {
        const auto open = [&]() -> OpenArchive
        {
            const auto file = access.openSource(archivePath);
            const auto known = GetKnownArchive(archivePath, file, access);
            if (access.verifyIntegrity)
                known->Verify(file);
            return {file, known};
        };
        return NamingPathInErrors(archivePath, open);
    }
    catch (const FileNotFoundError& error)
    {
        // The archive itself is missing. Don't pass on the `FileNotFoundError`, because callers would think that the
        // archive exists but doesn't contain the file.
        throw FileAccessError(error.what());
    }
}

std::shared_ptr<ArchiveTable::KnownArchive> ArchiveTable::GetKnownArchive(const std::string& archivePath,
                                                                          const std::shared_ptr<FileSource>& file,
                                                                          const Access& access)
{
    const auto key = access.key ? access.key : findRememberedKey(archivePath);
    const auto slot = GetSlot(archivePath);
    const auto lock = slot->Lock(archivePath);

    // Compare the keys, too. Otherwise, a container that was opened once could then be opened without its key.
    if (const auto& known = slot->archive;
        known && known->identity == file->GetIdentity() && (!known->container || known->key == key))
        return known;

    auto fresh = std::make_shared<KnownArchive>();
    fresh->identity = file->GetIdentity();
    fresh->key = key;
    if (container::IsContainer(*file))
        fresh->container = container::UnsealContainer(*file, key ? ByteView(*key) : ByteView());
    fresh->index = ReadIndex(archivePath, *fresh->MakeContent(file), access);
    return slot->archive = std::move(fresh);
}

std::shared_ptr<ArchiveTable::Slot> ArchiveTable::GetSlot(const std::string& archivePath)
{
    const std::scoped_lock lock(slotsMutex);
    auto& slot = slots[archivePath];
    if (!slot)
        slot = std::make_shared<Slot>();
    return slot;
}

archive::ArchiveIndex ArchiveTable::ReadIndex(const std::string& archivePath, ByteSource& content, const Access& access)
{
    if (const auto records = ReadIndexRecords(archivePath, access))
        if (auto index = archive::TryParseArchiveIndex(*records, content))
            return std::move(*index);
    return archive::ScanArchive(content);
}

std::optional<std::string> ArchiveTable::ReadIndexRecords(const std::string& archivePath, const Access& access)
{
    // Only ".qvarc" archives have an index, which is a file in the ".qvmeta" archive beside them. This thread has
    // already locked the ".qvarc" archive, and Open() also locks the ".qvmeta" archive. No thread locks them in the
    // opposite order, so there can't be a deadlock.
    if (!archivePath.ends_with(samplesExtension))
        return std::nullopt;
    try
    {
        auto file = Open({siblingPath(archivePath, metadataExtension), archive::indexFileName}, {access.openSource});
        std::string records(file.GetSize(), '\0');
        file.Read(records.data(), records.size());
        return records;
    }
    catch (const FileAccessError&)
    {
        return std::nullopt;
    }
}

} // namespace securefilesystem
