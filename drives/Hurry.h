// How a thread that reads for many doesn't wait for one drive.

#pragma once

#include <chrono>
#include <utility>

namespace Sampler
{

/// While one lives, its thread gives up a drive that doesn't answer soon. It lives in a scope.
class Hurry
{
public:
    /// A busy disk takes a tenth of a second at times.
    explicit Hurry(std::chrono::milliseconds longestWait = std::chrono::milliseconds(250))
        : outer(std::exchange(innermost, this)), patience(longestWait)
    {
    }
    ~Hurry() { innermost = outer; }
    Hurry(const Hurry&) = delete;
    Hurry& operator=(const Hurry&) = delete;

    /// Null on a thread that takes its time.
    static Hurry* ofThisThread() { return innermost; }

    std::chrono::milliseconds getPatience() const { return patience; }

    /// For whoever fails a call only because its drive hasn't answered yet.
    void giveUp() { isLate = true; }
    /// Such a call has failed: the next try may well succeed.
    bool hasGivenUp() const { return isLate; }

private:
    static inline thread_local Hurry* innermost = nullptr;

    Hurry* const outer;
    const std::chrono::milliseconds patience;
    bool isLate = false;
};

} // namespace Sampler
