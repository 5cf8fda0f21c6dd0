#include "PerformanceStatistics.h"

#include <algorithm>

namespace Sampler
{

void PerformanceStatistics::startBuffer(double blockSeconds, Clock::time_point now)
{
    bufferSeconds = blockSeconds;
    startTime = now;
}

void PerformanceStatistics::endBuffer(Clock::time_point now)
{
    if (!(bufferSeconds > 0.0))
        return;

    const double percent = std::chrono::duration<double>(now - startTime).count() / bufferSeconds * 100.0;
    bufferSeconds = 0.0;
    load.store(percent, std::memory_order_relaxed);
    peakLoad.store(std::max(percent, getPeakLoad()), std::memory_order_relaxed);
}

} // namespace Sampler
