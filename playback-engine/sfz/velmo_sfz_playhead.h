// Plays a stretch of an audio file at any speed, through its loop, as stereo frames.
//
// Positions count along the sample with its loop unrolled, so that they only ever grow and the resampler sees across
// the seam of the loop. Audio thread: no locks, no allocation, no files, as far as velmo_audio_stream.h promises that.
#pragma once

#include "streaming/velmo_audio_stream.h"

#include <array>
#include <cstdint>

struct velmo_sfz_workspace;

/// In frames of the file; the ends are exclusive and may lie beyond it.
struct velmo_sfz_playhead_path
{
    int64_t start;
    int64_t end;
    int64_t loop_start;
    int64_t loop_end;
    int64_t repeats; ///< How often it jumps from the loop's end to its start.
};

struct velmo_sfz_playhead
{
    velmo_audio_stream stream;
    velmo_sfz_playhead_path path;
    int64_t finish; ///< The position after the last frame.

    int64_t position;
    uint32_t fraction;
    uint64_t step;     ///< In the fixed point of velmo_interpolation.h.
    double rate_ratio; ///< The file's sample rate over the mixer's.
    uint8_t channels;  ///< The mixer's.
    bool is_unreadable;

    // Where frames are missing the last one dies away, and the sample fades in again when they are back.
    float absence;
    std::array<float, 2> last_frame;
    std::array<float, 2> echo;
};

void velmo_sfz_playhead_open(velmo_sfz_playhead* playhead, velmo_mixer* mixer, uint32_t file_index,
                             const velmo_sfz_playhead_path& path);
void velmo_sfz_playhead_close(velmo_sfz_playhead* playhead);

/// Asks for the first frames. Nothing below may be called until this has answered `ready`.
[[nodiscard]] velmo_stream_status velmo_sfz_playhead_prepare(velmo_sfz_playhead* playhead, double sample_rate);

/// 1 plays the sample at its own pitch.
void velmo_sfz_playhead_set_pitch(velmo_sfz_playhead* playhead, double ratio);

/// Finishes the present turn of the loop and plays on to the end.
void velmo_sfz_playhead_leave_loop(velmo_sfz_playhead* playhead);

/// How many more frames it gives at the present pitch; `velmo_sfz_never` for more than can be counted.
int64_t velmo_sfz_playhead_frames_left(const velmo_sfz_playhead& playhead);

/// Writes `frames` frames, or fewer at the end, and answers how many.
uint32_t velmo_sfz_playhead_read(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, float* stereo,
                                 uint32_t frames);

/// The same for frames that nobody would hear: it only keeps its place and its pages coming.
uint32_t velmo_sfz_playhead_skip(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, uint32_t frames);

/// The largest magnitude in the next `frames` frames of the file, as far as they are there.
float velmo_sfz_playhead_measure_peak(velmo_sfz_playhead* playhead, velmo_sfz_workspace* workspace, uint32_t frames);

/// Has the processor fetch the frames that the next `frames` ones are made of.
void velmo_sfz_playhead_prefetch_frames(const velmo_sfz_playhead& playhead, uint32_t frames);
