// Plays a track while the mixer runs: chooses a level and one of its variations, starts them at the right time, and
// renders them.
//
// These functions are called on the audio thread with the mixer lock held. Only the audio streams may wait or allocate
// memory: see velmo_audio_stream.h.
#pragma once

#include "music/velmo_track.h"

#include <cstdint>

struct velmo_buffer;

struct velmo_level_change
{
    bool is_taken;
    /// The level and the variation that were chosen. If no level was chosen, `source.level` and `source.variation` are
    /// null. A loop track then becomes silent, and a stinger track doesn't play a stinger.
    velmo_place source;
    uint32_t frames; ///< The number of frames from the beginning of the block until the change is complete.
};

/// Returns the position of the requested level in the track's `levels`, counted from 1. If the track doesn't have this
/// level, the transition option `velmo_option_level_rule` chooses another level or silence. Returns 0 if the option
/// chooses silence, or if `level_number` is 0, which also means silence.
uint32_t velmo_track_absolute_level_to_level_index(const velmo_place& place, int32_t level_number, uint32_t preset);

/// Returns true if the track can accept a change now. Set `immediate` to true if the event has the flag
/// `velmo_event_flag_immediate`. Despite its name, this flag makes the event wait until an earlier change of the track
/// has happened. Without the flag, the new change usually replaces the earlier change.
bool velmo_track_can_change(const velmo_mixer* mixer, const velmo_track* track, bool immediate);

/// Changes the level of a loop track, or plays a stinger. This happens at the track's next agility point (a frame at
/// which the music may change).
///
/// `position` is usually null. But when the mixer starts, a stinger has to begin at once, and can't wait for the right
/// frame of the theme. In this case, pass a pointer to the theme's `cursor`. The function then moves the theme back to
/// the last frame at which the stinger could begin.
velmo_level_change velmo_track_set_level(const velmo_place& place, int32_t level_number,
                                         const velmo_transition& transition, uint32_t* position);

/// Renders one block of an audio track, and mixes it into `*element`, which is one of the `input_buffers` of the
/// track's bus. If `*element` is null, stores the block there. Errors: those of velmo_audio_segment_blender_render.
[[nodiscard]] velmo_result velmo_track_render(velmo_track* track, velmo_buffer** element);

void velmo_track_reset_runtime_state(velmo_track* track);
