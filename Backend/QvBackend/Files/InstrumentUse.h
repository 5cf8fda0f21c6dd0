// Keeps an instrument's files as they are for as long as somebody plays them, in whichever of the user's programs. Each
// instrument has a byte in a file of the data folder: those who read its files share a lock on it, and who renames or
// deletes them holds it alone. The system ends a process's locks with it.

#pragma once

#include <chrono>
#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Sampler
{

/// What one of the two below has locked. Not for the audio thread.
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

/// Begins before the first file of an instrument is read, and ends after its last voice.
class InstrumentUse : public InstrumentLock
{
public:
    /// Waits for who changes the files, but not for ever: that may be a suspended process. After that it locks nothing.
    explicit InstrumentUse(const Ids& instrumentIds, std::chrono::seconds patience = std::chrono::seconds(10));

    static bool existsAnywhere(const std::string& instrumentId);
    static bool existsInOtherPrograms(const std::string& instrumentId);
};

/// Lasts while somebody renames or deletes files of the instruments.
class InstrumentChange : public InstrumentLock
{
public:
    /// For who has just unloaded them: an engine lets go of the files some moments later.
    static constexpr std::chrono::seconds unloadingPatience{3};

    explicit InstrumentChange(const Ids& instrumentIds, std::chrono::seconds patience = std::chrono::seconds(0));

    /// False if one of them is in use.
    bool isAllowed() const { return allowed; }

private:
    const bool allowed;
};

} // namespace Sampler
