/*
 * Measures the RMS level of each output channel after a block, limits it to at least -90 dB, and
 * publishes it in atomics for other threads.
 */
#include "QvBackend/Processing/Rendering/RenderStatistics.h"

#include <cmath>
#include <numeric>

namespace Sampler
{
namespace
{

float levelOf(std::span<const float> samples)
{
    const double energy = std::transform_reduce(samples.begin(), samples.end(), 0.0, std::plus(),
                                                [](double sample) { return sample * sample; });
    // Also catches empty blocks, which would divide by zero, and a sum that is NaN, because
    // comparisons with NaN are false.
    if (!(energy > 0.0))
        return RenderStatistics::silence;
    const double decibels = 10.0 * std::log10(energy / static_cast<double>(samples.size()));
    return std::max(static_cast<float>(decibels), RenderStatistics::silence);
}

} // namespace

void RenderStatistics::reset()
{
    // The memory usage and the number of processed frames keep their values.
    cpuLoad = 0;
    diskLoad = 0;
    activeVoiceCount = 0;
    std::ranges::fill(levels, silence);
}

bool RenderStatistics::measureLevels(const AudioSpan& block)
{
    bool isAudible = false;
    for (int channel = 0; channel < block.getChannelCount(); ++channel)
    {
        const float level = levelOf(block.getChannel(channel));
        levels[channel].store(level, std::memory_order_relaxed);
        isAudible |= level > silence;
    }
    return isAudible;
}

} // namespace Sampler
