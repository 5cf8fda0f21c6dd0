// How a thread that reads for many doesn't wait for one drive.

#pragma once

#include <algorithm>
#include <chrono>
#include <utility>

namespace Sampler
{

/// While one lives, its thread gives up a drive that doesn't answer soon. It lives in a scope.
class Hurry
{
public:
    using Duration = std::chrono::steady_clock::duration;

    /// A busy disk takes a tenth of a second at times. A drive that has been silent for `longestSilence` is given up
    /// for good.
    explicit Hurry(std::chrono::milliseconds longestWait = std::chrono::milliseconds(250),
                   Duration longestSilence = Duration::max())
        : outer(std::exchange(innermost, this)), patience(longestWait), hope(longestSilence)
    {
    }
    ~Hurry() { innermost = outer; }
    Hurry(const Hurry&) = delete;
    Hurry& operator=(const Hurry&) = delete;

    /// Null on a thread that takes its time.
    static Hurry* ofThisThread() { return innermost; }

    std::chrono::milliseconds getPatience() const { return patience; }

    /// For whoever fails a call only because its drive hasn't answered yet, and for how long, where that is known.
    void giveUp(Duration driveSilence = {})
    {
        isLate = true;
        silence = std::max(silence, driveSilence);
    }
    /// Such a call has failed.
    bool hasGivenUp() const { return isLate; }
    /// ... and the next try may well succeed.
    bool isWorthAnotherTry() const { return isLate && silence < hope; }

private:
    static inline thread_local Hurry* innermost = nullptr;

    Hurry* const outer;
    const std::chrono::milliseconds patience;
    const Duration hope;
    bool isLate = false;
    Duration silence{};
};

} // namespace Sampler
