// Whether the host renders faster than anybody could listen.

#pragma once

#include <chrono>
#include <functional>
#include <limits>
#include <utility>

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

    explicit HostPace(std::function<Clock::time_point()> clock = Clock::now) : getTime(std::move(clock)) {}

    /// The host begins anew, and has nothing to catch up on. It announces longer blocks than before only for a bounce,
    /// and is taken for one until the clock says otherwise. Not while a block runs.
    void restart(int announcedBlockLength);

    /// True when the host is clearly ahead of the clock.
    bool beginBlock(Seconds length);
    void endBlock() { blockEnd = getTime(); }

private:
    std::function<Clock::time_point()> getTime;
    int usualBlockLength = std::numeric_limits<int>::max();
    Clock::time_point blockStart{}, blockEnd{};
    Seconds blockLength{};
    /// The audio that was asked for, less the time that has passed.
    Seconds lead{};
};

} // namespace Sampler
