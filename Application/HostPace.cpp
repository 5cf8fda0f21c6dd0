#include "HostPace.h"

#include <algorithm>
#include <utility>

namespace Sampler
{
namespace
{

/// After a shorter pause, the host catches up: it requests the missed blocks as fast as it can. After a longer pause,
/// it doesn't, so `lead` starts at 0 again.
constexpr HostPace::Seconds longestDropout{2.0};
/// `lead` decays with this time constant. So if the host was ahead of real time long ago, this no longer counts as an
/// export.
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
    // On a busy machine, even an export can be slower than real time. But unlike during live playing, the host doesn't
    // wait before it requests the next block. Don't reduce `lead` in this case.
    const bool isSlowBounce = lead > clearLead && rendering >= lastLength && pause < rendering / 4;
    if (isFirst || isSlowBounce)
        return lead > clearLead;

    const Seconds passed = rendering + pause;
    lead += lastLength - passed - lead * std::min(passed / memory, 1.0);
    lead = pause > longestDropout ? Seconds{} : std::min(lead, 2 * clearLead);
    return lead > clearLead;
}

} // namespace Sampler
