// Prevents changes to an instrument's files while the instrument is loaded in any program that this user runs.
//
// Each instrument has a byte in a file in the application data folder. Programs that read the instrument's files share
// a lock on this byte. A program that renames or deletes the files needs the lock for itself. When a process ends, the
// system releases its locks.

#pragma once

#include <chrono>
#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Sampler
{

/// The base class of the two locks below. Its destructor releases the lock. Don't use these classes on the audio
/// thread.
class InstrumentLock
{
public:
    using Ids = std::vector<std::string>;

    virtual ~InstrumentLock();

    InstrumentLock(const InstrumentLock&) = delete;
    InstrumentLock& operator=(const InstrumentLock&) = delete;

protected:
    explicit InstrumentLock(std::set<std::int64_t> lockedPlaces) : places(std::move(lockedPlaces)) {}

    const std::set<std::int64_t> places;
};

/// A lock for playing instruments. Create it before you read their first file, and destroy it after their last voice
/// has ended.
class InstrumentReadLock : public InstrumentLock
{
public:
    /// If another program is changing the files, waits until it has finished. If that takes too long, continues without
    /// a lock, because the other program may be suspended.
    explicit InstrumentReadLock(const Ids& instrumentIds, std::chrono::seconds patience = std::chrono::seconds(10));

    static bool existsAnywhere(const std::string& instrumentId);
    static bool existsInOtherPrograms(const std::string& instrumentId);
};

/// A lock for renaming or deleting files of instruments.
class InstrumentWriteLock : public InstrumentLock
{
public:
    /// How long to wait for the lock if this player has just unloaded the instruments. The engine needs a moment to
    /// close their files.
    static constexpr std::chrono::seconds unloadingTimeout{3};

    explicit InstrumentWriteLock(const Ids& instrumentIds, std::chrono::seconds patience = std::chrono::seconds(0));

    /// Returns false if at least one of the instruments is in use. In this case, don't change any files.
    bool isAllowed() const { return allowed; }

private:
    const bool allowed;
};

} // namespace Sampler
