// The figures that the render path publishes after each block.

#pragma once

#include "QvBackend/Processing/Rendering/AudioSpan.h"

#include <atomic>
#include <cstdint>

namespace Sampler
{

/// Any thread may read them.
struct RenderStatistics
{
    static constexpr float silence = -90.0f;

    RenderStatistics() { reset(); }

    /// The loads, the voices and the levels.
    void reset();

    /// Audio thread. Sets the levels of the block's channels; true when any is above silence.
    bool measureLevels(const AudioSpan& block);

    /// In percent, up to 100.
    std::atomic<std::uint32_t> cpuLoad{0};
    std::atomic<std::uint32_t> diskLoad{0};
    std::atomic<std::uint32_t> activeVoiceCount{0};
    std::atomic<std::uint64_t> memoryUsage{0};
    std::atomic<std::int64_t> processedFrameCount{0};
    /// RMS, in decibels.
    std::array<std::atomic<float>, outputChannelCount> levels;
};

} // namespace Sampler
