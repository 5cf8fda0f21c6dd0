/*
 * Counts who holds each instrument in this process, and asks the system for a lock on the
 * instrument's byte only for the first holder. The constructors turn ids into places, try each
 * place until a common deadline and keep the ones they got; the destructor gives back exactly
 * those. One mutex guards the counts and the descriptor, which stays open only while something is
 * held.
 */
#include "QvBackend/Files/InstrumentUse.h"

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

/// FNV-1a, because `std::hash` may be another one in the next build. Instruments that share a place only wait for each
/// other.
Place findPlace(const std::string& instrumentId)
{
    std::uint64_t hash = 14695981039346656037u;
    // The unsigned type matters: a negative character would be sign-extended and change the upper
    // bits of the hash.
    for (const unsigned char character : instrumentId)
        hash = (hash ^ character) * 1099511628211u;
    // Dropping the lowest bit keeps the place within the positive range of a signed file offset.
    // For example, the hashes 6 and 7 both give place 3.
    return static_cast<Place>(hash >> 1);
}

std::set<Place> findPlaces(const InstrumentLock::Ids& instrumentIds)
{
    // The set removes duplicates. Otherwise an id that is listed twice would make a change collide
    // with itself.
    std::set<Place> places;
    std::ranges::transform(instrumentIds, std::inserter(places, places.end()), findPlace);
    return places;
}

std::unique_ptr<FileDescriptor> openLockFile()
{
    // An error here is ignored, because opening the file then fails as well.
    std::error_code refused;
    std::filesystem::create_directories(QvBackendFileManager::getApplicationDataDirectoryPath(), refused);
    const auto path = QvBackendFileManager::getApplicationDataFilePath(".in-use");
    auto file = std::make_unique<FileDescriptor>(path, O_RDWR | O_CREAT);
    // The result is never null, but its descriptor may still be closed if the second attempt fails
    // too.
    return file->isOpen() ? std::move(file) : std::make_unique<FileDescriptor>(path, O_RDONLY);
}

/// They belong to one descriptor, so that it can tell what other programs hold.
class LocksOfThisProcess
{
public:
    bool tryShare(Place place)
    {
        const std::lock_guard lock(mutex);
        const auto held = users.find(place);
        if (held == users.end())
            return tryAdd(place, F_RDLCK, 1);
        // If the place is held alone, the count stays untouched. Otherwise it rises, say from 1 to
        // 2, and the comparison is true.
        return held->second != alone && ++held->second > 0;
    }

    bool tryHoldAlone(Place place)
    {
        const std::lock_guard lock(mutex);
        // Holders in this process must be checked here: the system sees one descriptor and would
        // convert its shared lock instead of refusing.
        return !users.contains(place) && tryAdd(place, F_WRLCK, alone);
    }

    // The place must be held, because the entry is used without a check. A count of 2 drops to 1
    // and the lock stays; a count of 1, or a lone holder, goes on to unlock the byte.
    void release(Place place)
    {
        const std::lock_guard lock(mutex);
        const auto held = users.find(place);
        if (held->second != alone && --held->second > 0)
            return;
        // Closing the file would leave the lock with a child that the host has forked meanwhile.
        file->lockByte(place, F_UNLCK);
        users.erase(held);
        closeIfUnused();
    }

    bool isHeldHere(Place place)
    {
        const std::lock_guard lock(mutex);
        return users.contains(place);
    }

    bool isHeldElsewhere(Place place)
    {
        const std::lock_guard lock(mutex);
        // Without an open file this process holds nothing, so a temporary descriptor can ask just
        // as well.
        return file ? file->isByteLocked(place) : openLockFile()->isByteLocked(place);
    }

private:
    // Lies outside the range of real counts, which start at 1.
    static constexpr int alone = -1;

    // The caller must hold the mutex.
    bool tryAdd(Place place, short type, int count)
    {
        if (!file)
            file = openLockFile();
        const bool isLocked = file->lockByte(place, type);
        if (isLocked)
            users.emplace(place, count);
        // Must come after the entry is added, or it would close the file that was just locked.
        // After a failed first attempt, it closes the file again.
        closeIfUnused();
        return isLocked;
    }

    /// The user may empty the folder meanwhile.
    void closeIfUnused()
    {
        if (users.empty())
            file.reset();
    }

    std::mutex mutex;
    // Between calls, this is null exactly when `users` is empty.
    std::unique_ptr<FileDescriptor> file;
    // The number of sharers for each held place, or `alone`. Places that nobody here holds have no
    // entry.
    std::map<Place, int> users;
};

LocksOfThisProcess& getLocks()
{
    // It never ends: a host's own statics may hold an instance for longer.
    static auto& locks = *new LocksOfThisProcess;
    return locks;
}

/// Answers with those that could be locked in that time.
std::set<Place> lockPlaces(const InstrumentLock::Ids& instrumentIds, std::chrono::seconds patience,
                           bool (LocksOfThisProcess::*tryLock)(Place place))
{
    // The deadline applies to all places together. If the first one uses up 10 seconds, the others
    // are still tried once each.
    const auto deadline = std::chrono::steady_clock::now() + patience;
    std::set<Place> locked;
    for (const auto place : findPlaces(instrumentIds))
    {
        bool isLocked = (getLocks().*tryLock)(place);
        while (!isLocked && std::chrono::steady_clock::now() < deadline)
        {
            // The mutex is free during this pause, so that other threads can release the place.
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

InstrumentUse::InstrumentUse(const Ids& instrumentIds, std::chrono::seconds patience)
    : InstrumentLock(lockPlaces(instrumentIds, patience, &LocksOfThisProcess::tryShare))
{
}

bool InstrumentUse::existsAnywhere(const std::string& instrumentId)
{
    return getLocks().isHeldHere(findPlace(instrumentId)) || existsInOtherPrograms(instrumentId);
}

bool InstrumentUse::existsInOtherPrograms(const std::string& instrumentId)
{
    return getLocks().isHeldElsewhere(findPlace(instrumentId));
}

// The change is allowed only if every place was locked. If "harp" is free but "viola" is in use,
// `places` contains one of two, so the answer is no, yet "harp" stays locked until this object is
// destroyed. An empty list is allowed.
InstrumentChange::InstrumentChange(const Ids& instrumentIds, std::chrono::seconds patience)
    : InstrumentLock(lockPlaces(instrumentIds, patience, &LocksOfThisProcess::tryHoldAlone)),
      allowed(places == findPlaces(instrumentIds))
{
}

} // namespace Sampler
