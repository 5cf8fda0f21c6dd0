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

bool HostPace::beginBlock(Seconds length, Clock::time_point now)
{
    const Seconds rendering = blockEnd - blockStart, pause = now - blockEnd;
    const Seconds lastLength = std::exchange(blockLength, length);
    blockStart = now;
    if (pause > longestDropout)
        lead = {};
    else
    {
        // A bounce that waits for the disk is none the less a bounce.
        const Seconds passed = pause + (lead > clearLead ? std::min(rendering, lastLength) : rendering);
        lead += lastLength - passed - lead * std::min(passed / memory, 1.0);
        lead = std::min(lead, 2 * clearLead);
    }
    return lead > clearLead;
}

} // namespace Sampler
