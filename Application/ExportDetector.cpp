#include "ExportDetector.h"

#include <algorithm>
#include <utility>

namespace Sampler
{
namespace
{

/// A host only catches up on missed blocks if it has paused for less than this time. After a longer pause, `lead`
/// starts at 0 again.
constexpr ExportDetector::Seconds longestDropout{2.0};
/// `lead` decays with this time constant, so that only the last few seconds count.
constexpr ExportDetector::Seconds memory{5.0};

} // namespace

void ExportDetector::restart(int announcedBlockLength)
{
    const bool isBounce = announcedBlockLength > std::exchange(usualBlockLength, announcedBlockLength);
    lead = isBounce ? 1.1 * clearLead : Seconds{};
    blockEnd = {};
}

bool ExportDetector::beginBlock(Seconds length)
{
    const auto now = getTime();
    const bool isFirst = blockEnd == Clock::time_point{};
    const Seconds rendering = blockEnd - blockStart, pause = now - blockEnd;
    const Seconds lastLength = std::exchange(blockLength, length);
    blockStart = now;
    // On a busy machine, an export can be slower than real time. But the host still requests each block as soon as the
    // last one is ready. In this case, keep `lead`.
    const bool isSlowBounce = lead > clearLead && rendering >= lastLength && pause < rendering / 4;
    if (isFirst || isSlowBounce)
        return lead > clearLead;

    const Seconds passed = rendering + pause;
    lead += lastLength - passed - lead * std::min(passed / memory, 1.0);
    lead = pause > longestDropout ? Seconds{} : std::min(lead, 2 * clearLead);
    return lead > clearLead;
}

} // namespace Sampler
