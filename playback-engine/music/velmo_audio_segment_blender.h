// A blender plays one source of an audio track: a loop in step with its theme, fading in and out at its switch points,
// or a stinger once. A segment's file plays to its end, under the next segment; a third one cuts it.
// Audio thread, under the mixer lock; it waits and allocates no more than its streams do.
#pragma once

#include "music/velmo_agility.h"
#include "music/velmo_level.h"
#include "music/velmo_segment_cursor.h"

#include <cstdint>

struct velmo_buffer;

enum class velmo_blender_state : uint8_t
{
    idle,
    starting, ///< It waits for its switch point, then fades in.
    playing,
    stopping ///< It plays on to its switch point, then fades out.
};

/// Idle when it is value-initialised. An idle blender holds no stream.
struct velmo_audio_segment_blender
{
    velmo_blender_state state;
    velmo_place source;
    velmo_turn_progression progression;
    uint32_t position;      ///< The theme's frame at the beginning of the block.
    uint32_t switch_offset; ///< From the beginning of the block.

    velmo_segment_cursor current_file;
    velmo_segment_cursor previous_file;
    uint64_t frames_to_next_segment; ///< From the next frame that is read.

    double volume; ///< Of the fade, from 0 to 1.
    double volume_step;
    uint32_t fade_frames;
    uint32_t silent_frames; ///< A fade over silence ends early.
};

inline bool velmo_audio_segment_blender_is_idle(const velmo_audio_segment_blender& blender)
{
    return blender.state == velmo_blender_state::idle;
}

/// Also the element destructor of a track's `blenders`.
void velmo_audio_segment_blender_reset(velmo_audio_segment_blender* blender);

/// Lets a source that has segments begin at its next switch point. `crossfade` says that another one fades out.
void velmo_audio_segment_blender_prepare(velmo_audio_segment_blender* blender, const velmo_place& source,
                                         uint32_t position, const velmo_transition& transition, bool crossfade,
                                         velmo_turn_progression progression);
/// Lets a loop end at its next switch point. One that hasn't begun is reset.
void velmo_audio_segment_blender_fade_away(velmo_audio_segment_blender* blender, const velmo_transition& transition,
                                           bool crossfade);

uint32_t velmo_audio_segment_blender_get_frames_until_fade_complete(const velmo_audio_segment_blender* blender);
uint32_t velmo_audio_segment_blender_get_frames_until_stinger_complete(const velmo_audio_segment_blender* blender);

/// Plays one block. `output` becomes a pool buffer for the caller, or null while nothing sounds; one more is borrowed
/// meanwhile. Errors: unknown (no pool buffer is free), and why a file can't be read.
[[nodiscard]] velmo_result velmo_audio_segment_blender_render(velmo_audio_segment_blender* blender,
                                                              velmo_buffer** output);
