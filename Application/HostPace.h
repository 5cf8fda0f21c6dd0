// Recognises that the host is exporting audio, because it then requests blocks faster than anybody could listen.

#pragma once

#include <chrono>
#include <functional>
#include <limits>
#include <utility>

namespace Sampler
{

/// Some hosts don't tell plug-ins that they are exporting ("bouncing") or freezing a track. But an export is soon ahead
/// of real time, and stays ahead. During live playing, a host is only faster than real time while it catches up after a
/// dropout. This isn't mistaken for an export, because the lost time is counted too.
///
/// Called on the audio thread. Doesn't lock or allocate.
class HostPace
{
public:
    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;

    /// If the host is ahead of real time by more than this, it is exporting. The beginnings of all samples that are
    /// preloaded last longer. So no note is incomplete, even if it starts before the export is recognised.
    static constexpr Seconds clearLead{0.15};

    explicit HostPace(std::function<Clock::time_point()> clock = Clock::now) : getTime(std::move(clock)) {}

    /// Call this when the host starts again or changes its block length, but not while a block is being processed. If
    /// the blocks get longer than before, the host is probably exporting. So this is assumed until the timing shows
    /// that it isn't.
    void restart(int announcedBlockLength);

    /// Call this at the beginning of each block. Returns true if the host is exporting.
    bool beginBlock(Seconds length);
    void endBlock() { blockEnd = getTime(); }

private:
    std::function<Clock::time_point()> getTime;
    int usualBlockLength = std::numeric_limits<int>::max();
    Clock::time_point blockStart{}, blockEnd{};
    Seconds blockLength{};
    /// The duration of the requested audio, minus the time that has passed.
    Seconds lead{};
};

} // namespace Sampler
