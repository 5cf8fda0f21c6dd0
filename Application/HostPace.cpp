#include "HostPace.h"

#include <algorithm>
#include <utility>

namespace Sampler
{
namespace
{

/// After a longer pause the host begins anew, and has nothing to catch up on.
constexpr HostPace::Seconds longestDropout{2.0};
/// What was lost or won longer ago hardly counts any more.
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
    // A bounce that is slower than the clock is none the less a bounce: it doesn't wait for its next block.
    const bool isSlowBounce = lead > clearLead && rendering >= lastLength && pause < rendering / 4;
    if (isFirst || isSlowBounce)
        return lead > clearLead;

    const Seconds passed = rendering + pause;
    lead += lastLength - passed - lead * std::min(passed / memory, 1.0);
    lead = pause > longestDropout ? Seconds{} : std::min(lead, 2 * clearLead);
    return lead > clearLead;
}

} // namespace Sampler
