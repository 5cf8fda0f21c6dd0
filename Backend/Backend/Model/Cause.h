// Who has set off what a thread is doing.

#pragma once

#include <cstdint>
#include <utility>

namespace Sampler
{

/// The number of an event that has run sections of performance scripts. It goes with what they change, through queued
/// notifications and notes, to the sections that run because of that.
using Cause = std::uint32_t;

/// The user, the host, played notes: whatever isn't a script.
inline constexpr Cause outsideCause = 0;

inline thread_local Cause currentCause = outsideCause;

/// Sets it for a scope.
class ScopedCause
{
public:
    explicit ScopedCause(Cause cause) : before(std::exchange(currentCause, cause)) {}
    ~ScopedCause() { currentCause = before; }
    ScopedCause(const ScopedCause&) = delete;
    ScopedCause& operator=(const ScopedCause&) = delete;

private:
    const Cause before;
};

} // namespace Sampler
