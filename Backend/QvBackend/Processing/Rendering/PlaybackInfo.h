// The host's position, tempo and time signature at the start of a block.

#pragma once

#include <cstdint>

namespace Sampler
{

/// Values that the host doesn't provide are 0.
struct PlaybackInfo
{
    bool isPlaying = false;
    /// Only valid while the host is playing. True if it has started at the place where it had stopped before. The end
    /// of an export doesn't count as such a place.
    bool hasContinued = false;
    /// True if the host exports the song, or if it has stopped at the end of an export.
    bool isExport = false;
    /// True if the host has provided its position, for this block or an earlier one.
    bool hasPosition = false;
    /// In quarter notes.
    double ppqPosition = 0.0;
    double bpm = 0.0;
    int timeSigNumerator = 0;
    int timeSigDenominator = 0;
    /// Set by RenderPath: how many frames have passed without being rendered since the last rendered block.
    std::uint64_t skippedFrameCount = 0;
};

/// Returns the host's position after `seconds` have passed. If the host is stopped, its position doesn't change.
inline PlaybackInfo advanced(PlaybackInfo position, double seconds)
{
    if (position.isPlaying)
        position.ppqPosition += seconds * position.bpm / 60.0;
    return position;
}

} // namespace Sampler
