#include "HostPace.h"

#include <algorithm>
#include <utility>

namespace Sampler
{
namespace
{

/// After a longer pause, the host doesn't catch up on the lost time, but starts again.
constexpr HostPace::Seconds longestDropout{2.0};
/// How quickly the past is forgotten. If the host was ahead of real time longer ago than this, it hardly counts any
/// more.
constexpr HostPace::Seconds memory{5.0};

} // namespace

void HostPace::restart(int announcedBlockLength)
{
    const bool isBounce = announcedBlockLength > std::exchange(usualBlockLength, announcedBlockLength);
    lead = isBounce ? 1.1 * clearLead : Seconds{};
    blockEnd = {};
}

bool HostPace::beginBlock(Seconds length)
{
    const auto now = getTime();
    const bool isFirst = blockEnd == Clock::time_point{};
    const Seconds rendering = blockEnd - blockStart, pause = now - blockEnd;
    const Seconds lastLength = std::exchange(blockLength, length);
    blockStart = now;
    // On a busy machine, an export can be slower than real time. But during live playing, the host waits before it
    // requests the next block. If it requests the block at once, it is still exporting.
    const bool isSlowBounce = lead > clearLead && rendering >= lastLength && pause < rendering / 4;
    if (isFirst || isSlowBounce)
        return lead > clearLead;

    const Seconds passed = rendering + pause;
    lead += lastLength - passed - lead * std::min(passed / memory, 1.0);
    lead = pause > longestDropout ? Seconds{} : std::min(lead, 2 * clearLead);
    return lead > clearLead;
}

} // namespace Sampler
