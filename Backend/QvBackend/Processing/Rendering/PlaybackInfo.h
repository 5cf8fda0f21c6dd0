// The host's position at the start of one block.

#pragma once

#include <cstdint>

namespace Sampler
{

/// What the host doesn't tell stays 0.
struct PlaybackInfo
{
    bool isPlaying = false;
    /// The host has said where it is, now or earlier.
    bool isTold = false;
    /// In quarter notes.
    double ppqPosition = 0.0;
    double bpm = 0.0;
    int timeSigNumerator = 0;
    int timeSigDenominator = 0;
    /// Filled in by the render path: the frames that have passed unrendered since the last block that was rendered.
    std::uint64_t skippedFrameCount = 0;
};

/// Where the host is so much later. While it stands, it stays there.
inline PlaybackInfo advanced(PlaybackInfo position, double seconds)
{
    if (position.isPlaying)
        position.ppqPosition += seconds * position.bpm / 60.0;
    return position;
}

} // namespace Sampler
