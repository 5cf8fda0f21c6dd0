// Whether the host renders faster than anybody could listen.

#pragma once

#include <chrono>

namespace Sampler
{

/// Some hosts bounce and freeze tracks without a word, but then they are soon ahead of the clock, and stay so. A live
/// host is ahead only where it catches up after a dropout: the time that it has lost is counted first.
///
/// Audio thread: no locks, no allocation.
class HostPace
{
public:
    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;

    /// Less than what is preloaded of each sample, so that a bounce lacks nothing until it is known to be one.
    static constexpr Seconds clearLead{0.15};

    HostPace() = default;
    /// For a host that has announced what only a bounce needs. It is taken for one until the clock says otherwise.
    static HostPace ofExpectedBounce();

    /// True when the host is clearly ahead of the clock.
    bool beginBlock(Seconds length, Clock::time_point now = Clock::now());
    void endBlock(Clock::time_point now = Clock::now()) { blockEnd = now; }

private:
    Clock::time_point blockStart{}, blockEnd{};
    Seconds blockLength{};
    /// The audio that was asked for, less the time that has passed.
    Seconds lead{};
};

} // namespace Sampler
