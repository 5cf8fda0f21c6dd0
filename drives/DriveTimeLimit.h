// Limits the time for which a thread waits for a drive. This is useful if the thread reads from many drives, and one of
// them doesn't respond.

#pragma once

#include <algorithm>
#include <chrono>
#include <utility>

namespace Sampler
{

/// While this object exists, the thread that created it only waits for a short time if a drive doesn't respond. Only
/// use this class for local variables.
class DriveTimeLimit
{
public:
    using Duration = std::chrono::steady_clock::duration;

    /// The thread waits up to `longestWait` for each call to a drive. Don't make this time too short: a busy disk can
    /// take a tenth of a second. If a drive hasn't responded for `longestSilence`, isWorthAnotherTry() returns false.
    explicit DriveTimeLimit(std::chrono::milliseconds longestWait = std::chrono::milliseconds(250),
                            Duration longestSilence = Duration::max())
        : outer(std::exchange(innermost, this)), patience(longestWait), hope(longestSilence)
    {
    }
    ~DriveTimeLimit() { innermost = outer; }
    DriveTimeLimit(const DriveTimeLimit&) = delete;
    DriveTimeLimit& operator=(const DriveTimeLimit&) = delete;

    /// Returns null if this thread has no DriveTimeLimit.
    static DriveTimeLimit* ofThisThread() { return innermost; }

    std::chrono::milliseconds getPatience() const { return patience; }

    /// Call this if you have stopped waiting for a drive. If you know for how long the drive hasn't responded, pass
    /// this time as `driveSilence`.
    void giveUp(Duration driveSilence = {})
    {
        isLate = true;
        silence = std::max(silence, driveSilence);
    }
    /// Returns true if this thread has stopped waiting for a drive since this object was created.
    bool hasGivenUp() const { return isLate; }
    /// Returns true if this thread has stopped waiting for a drive, but should try again, because the drive may still
    /// respond. Returns false if the drive hasn't responded for the time `longestSilence`, which was passed to the
    /// constructor.
    bool isWorthAnotherTry() const { return isLate && silence < hope; }

private:
    static inline thread_local DriveTimeLimit* innermost = nullptr;

    DriveTimeLimit* const outer;
    const std::chrono::milliseconds patience;
    const Duration hope;
    bool isLate = false;
    Duration silence{};
};

} // namespace Sampler
