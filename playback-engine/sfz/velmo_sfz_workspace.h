// Temporary memory for rendering. All voices of a player use it, one after the other. The buffers that every voice
// needs are small enough to stay in the processor's L1 cache.
#pragma once

#include "velmo.h"

#include <cstdint>

/// A patch is rendered in pieces of at most this many frames.
inline constexpr uint32_t velmo_sfz_chunk_frames = 512;
inline constexpr uint32_t velmo_sfz_window_frames = 1280;
inline constexpr uint32_t velmo_sfz_max_stretcher_input_frames = 16384;

struct velmo_sfz_workspace
{
    // All frames in these four buffers are stereo.
    float patch_mix[2 * velmo_sfz_chunk_frames];
    float voice_frames[2 * velmo_sfz_chunk_frames];
    float window[2 * velmo_sfz_window_frames]; ///< The frames of a sample that are being resampled.
    float stretcher_input[2 * velmo_sfz_max_stretcher_input_frames];

    /// If the mixer isn't stereo, frames are first copied here from the sample cache, and then converted to stereo.
    float cached_frames[velmo_max_channels * velmo_sfz_window_frames];
};
