// Statistics that are updated after each block, such as the CPU load and the output levels.

#pragma once

#include "QvBackend/Processing/Rendering/AudioSpan.h"

#include <atomic>
#include <cstdint>

namespace Sampler
{

/// Any thread may read the values.
struct RenderStatistics
{
    static constexpr float silence = -90.0f;

    RenderStatistics() { reset(); }

    /// Resets the loads, the number of voices and the levels.
    void reset();

    /// Called on the thread that renders. Updates the levels of all channels. Returns true if at least one channel
    /// isn't silent.
    bool measureLevels(const AudioSpan& block);

    /// Both loads are in percent, up to 100.
    std::atomic<std::uint32_t> cpuLoad{0};
    std::atomic<std::uint32_t> diskLoad{0};
    std::atomic<std::uint32_t> activeVoiceCount{0};
    std::atomic<std::uint64_t> memoryUsage{0};
    std::atomic<std::int64_t> processedFrameCount{0};
    /// The RMS level of each channel, in decibels.
    std::array<std::atomic<float>, outputChannelCount> levels;
};

} // namespace Sampler
