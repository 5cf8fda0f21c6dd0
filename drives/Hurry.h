// How a thread that reads for many doesn't wait for one drive.

#pragma once

#include <utility>

namespace Sampler
{

/// While one lives, its thread gives up a drive that doesn't answer at once. It lives in a scope.
class Hurry
{
public:
    Hurry() : outer(std::exchange(innermost, this)) {}
    ~Hurry() { innermost = outer; }
    Hurry(const Hurry&) = delete;
    Hurry& operator=(const Hurry&) = delete;

    /// Null on a thread that takes its time.
    static Hurry* ofThisThread() { return innermost; }

    /// For whoever fails a call only because its drive hasn't answered yet.
    void giveUp() { isLate = true; }
    /// Such a call has failed: the next try may well succeed.
    bool hasGivenUp() const { return isLate; }

private:
    static inline thread_local Hurry* innermost = nullptr;

    Hurry* const outer;
    bool isLate = false;
};

} // namespace Sampler
