#include "QvBackend/Files/InstrumentReadLock.h"

#include "Backend/Utilities/FileDescriptor.h"
#include "QvBackend/Files/QvBackendFileManager.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

#include <fcntl.h>

namespace Sampler
{
namespace
{

using Place = std::int64_t;

/// Returns the position of the byte that stands for this instrument in the lock file. It is an FNV-1a hash, because the
/// results of `std::hash` can change with the next build. If two instruments share a byte, they may wait for each other
/// unnecessarily, but nothing else happens.
Place findPlace(const std::string& instrumentId)
{
    std::uint64_t hash = 14695981039346656037u;
    for (const unsigned char character : instrumentId)
        hash = (hash ^ character) * 1099511628211u;
    return static_cast<Place>(hash >> 1);
}

std::set<Place> findPlaces(const InstrumentLock::Ids& instrumentIds)
{
    std::set<Place> places;
    std::ranges::transform(instrumentIds, std::inserter(places, places.end()), findPlace);
    return places;
}

std::unique_ptr<FileDescriptor> openLockFile()
{
    std::error_code refused;
    std::filesystem::create_directories(QvBackendFileManager::getApplicationDataDirectoryPath(), refused);
    const auto path = QvBackendFileManager::getApplicationDataFilePath(".in-use");
    auto file = std::make_unique<FileDescriptor>(path, O_RDWR | O_CREAT);
    return file->isOpen() ? std::move(file) : std::make_unique<FileDescriptor>(path, O_RDONLY);
}

/// The instruments that this process has locked. Each instrument has one byte in the lock file. All these bytes are
/// locked through the same file descriptor, so isByteLocked() only reports the locks of other programs.
class ProcessLocks
{
public:
    bool tryLockShared(Place place)
    {
        const std::lock_guard lock(mutex);
        const auto held = users.find(place);
        if (held == users.end())
            return tryAdd(place, F_RDLCK, 1);
        return held->second != alone && ++held->second > 0;
    }

    bool tryLockExclusive(Place place)
    {
        const std::lock_guard lock(mutex);
        return !users.contains(place) && tryAdd(place, F_WRLCK, alone);
    }

    void release(Place place)
    {
        const std::lock_guard lock(mutex);
        const auto held = users.find(place);
        if (held->second != alone && --held->second > 0)
            return;
        // Unlock the byte explicitly. If the host has created a child process meanwhile, the child keeps the file open,
        // so closing it here wouldn't release the lock.
        file->lockByte(place, F_UNLCK);
        users.erase(held);
        closeIfUnused();
    }

    bool isLockedByThisProcess(Place place)
    {
        const std::lock_guard lock(mutex);
        return users.contains(place);
    }

    bool isLockedByOtherProcess(Place place)
    {
        const std::lock_guard lock(mutex);
        return file ? file->isByteLocked(place) : openLockFile()->isByteLocked(place);
    }

private:
    static constexpr int alone = -1;

    bool tryAdd(Place place, short type, int count)
    {
        if (!file)
            file = openLockFile();
        const bool isLocked = file->lockByte(place, type);
        if (isLocked)
            users.emplace(place, count);
        closeIfUnused();
        return isLocked;
    }

    /// Closes the file if there are no locks. If the user then deletes the file, the next lock creates a new one. If
    /// the file stayed open, the next lock would be in the deleted file, where other programs don't see it.
    void closeIfUnused()
    {
        if (users.empty())
            file.reset();
    }

    std::mutex mutex;
    std::unique_ptr<FileDescriptor> file;
    std::map<Place, int> users;
};

ProcessLocks& getLocks()
{
    // Never destroyed, because the host may still destroy players while the process ends.
    static auto& locks = *new ProcessLocks;
    return locks;
}

/// Each instrument has one byte in the lock file. Tries to lock the bytes of these instruments, and waits for
/// `patience` at most. Returns the places of the locked bytes.
std::set<Place> lockPlaces(const InstrumentLock::Ids& instrumentIds, std::chrono::seconds patience,
                           bool (ProcessLocks::*tryLock)(Place place))
{
    const auto deadline = std::chrono::steady_clock::now() + patience;
    std::set<Place> locked;
    for (const auto place : findPlaces(instrumentIds))
    {
        bool isLocked = (getLocks().*tryLock)(place);
        while (!isLocked && std::chrono::steady_clock::now() < deadline)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            isLocked = (getLocks().*tryLock)(place);
        }
        if (isLocked)
            locked.insert(place);
    }
    return locked;
}

} // namespace

InstrumentLock::~InstrumentLock()
{
    for (const auto place : places)
        getLocks().release(place);
}

InstrumentReadLock::InstrumentReadLock(const Ids& instrumentIds, std::chrono::seconds patience)
    : InstrumentLock(lockPlaces(instrumentIds, patience, &ProcessLocks::tryLockShared))
{
}

bool InstrumentReadLock::existsAnywhere(const std::string& instrumentId)
{
    return getLocks().isLockedByThisProcess(findPlace(instrumentId)) || existsInOtherPrograms(instrumentId);
}

bool InstrumentReadLock::existsInOtherPrograms(const std::string& instrumentId)
{
    return getLocks().isLockedByOtherProcess(findPlace(instrumentId));
}

InstrumentWriteLock::InstrumentWriteLock(const Ids& instrumentIds, std::chrono::seconds patience)
    : InstrumentLock(lockPlaces(instrumentIds, patience, &ProcessLocks::tryLockExclusive)),
      allowed(places == findPlaces(instrumentIds))
{
}

} // namespace Sampler
