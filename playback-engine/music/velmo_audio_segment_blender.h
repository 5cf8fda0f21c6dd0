// A blender plays one source of an audio track: a loop or a stinger. A loop stays in time with the theme. It fades in
// and out at its switch points, which are the frames at which it's switched on and off. A stinger is played once.
//
// A loop consists of segments. Each segment is an audio file that starts at a certain bar of the theme. The file plays
// to its end even if the next segment has already begun. It's only cut off when a third segment begins.
//
// These functions are called on the audio thread with the mixer lock held. Only the audio streams may wait or allocate
// memory: see velmo_audio_stream.h.
#pragma once

#include "music/velmo_agility.h"
#include "music/velmo_level.h"
#include "music/velmo_segment_cursor.h"

#include <cstdint>

struct velmo_buffer;

enum class velmo_blender_state : uint8_t
{
    idle,
    starting, ///< Waits for its switch point, then fades in.
    playing,
    stopping ///< Continues to play until its switch point, then fades out.
};

/// A value-initialised blender is idle. An idle blender has no open files.
struct velmo_audio_segment_blender
{
    velmo_blender_state state;
    velmo_place source;
    velmo_turn_progression progression;
    uint32_t position;      ///< The frame of the theme at which the current block begins.
    uint32_t switch_offset; ///< The frame of the switch point, counted from the beginning of the block.

    velmo_segment_cursor current_file;
    velmo_segment_cursor previous_file;
    uint64_t frames_to_next_segment; ///< Counted from the next frame that will be read.

    double volume; ///< The progress of the fade, from 0 (silent) to 1.
    double volume_step;
    uint32_t fade_frames;
    uint32_t silent_frames; ///< Counts the silence during a fade. After 20 ms of silence, the fade ends early.
};

inline bool velmo_audio_segment_blender_is_idle(const velmo_audio_segment_blender& blender)
{
    return blender.state == velmo_blender_state::idle;
}

/// Stops the blender at once and closes its files. The vector `blenders` of a track does this automatically when it
/// removes an element.
void velmo_audio_segment_blender_reset(velmo_audio_segment_blender* blender);

/// Makes the blender play `source` from the next frame at which it may be switched on (its switch point). The source
/// must have at least one segment. `crossfade` is true if another source fades out at the same time.
void velmo_audio_segment_blender_prepare(velmo_audio_segment_blender* blender, const velmo_place& source,
                                         uint32_t position, const velmo_transition& transition, bool crossfade,
                                         velmo_turn_progression progression);
/// Fades the current source out at its next switch point. If the source isn't audible yet, it stops at once. Only for
/// loops, because a stinger ends by itself.
void velmo_audio_segment_blender_fade_away(velmo_audio_segment_blender* blender, const velmo_transition& transition,
                                           bool crossfade);

uint32_t velmo_audio_segment_blender_get_frames_until_fade_complete(const velmo_audio_segment_blender* blender);
uint32_t velmo_audio_segment_blender_get_frames_until_stinger_complete(const velmo_audio_segment_blender* blender);

/// Renders one block. `output` receives a buffer from the mixer's pool, which the caller then owns, or null if the
/// blender is silent. A second buffer from the pool is needed during the call. Errors: velmo_error_unknown (the pool
/// has no free buffer), and the errors of reading a file.
[[nodiscard]] velmo_result velmo_audio_segment_blender_render(velmo_audio_segment_blender* blender,
                                                              velmo_buffer** output);
