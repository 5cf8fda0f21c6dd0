// Plays a track while the mixer runs: chooses a source for the requested level, starts it at the right time, and
// renders it.
//
// Called on the audio thread with the mixer lock held. Only the audio streams may wait or allocate memory: see
// velmo_audio_stream.h.
#pragma once

#include "music/velmo_track.h"

#include <cstdint>

struct velmo_buffer;

struct velmo_level_change
{
    bool is_taken;
    /// The source that was chosen. If the track becomes silent, this has no level and no variation.
    velmo_place source;
    uint32_t frames; ///< The number of frames from the beginning of the block until the change is complete.
};

/// Returns the position of the requested level in the track's `levels`, counted from 1. If the track doesn't have this
/// level, chooses another level, or returns 0 for silence.
uint32_t velmo_track_absolute_level_to_level_index(const velmo_place& place, int32_t level_number, uint32_t preset);

/// Returns true if the track can accept a change now. An `immediate` change has to wait if another change is pending.
/// Other changes replace the pending one.
bool velmo_track_can_change(const velmo_mixer* mixer, const velmo_track* track, bool immediate);

/// Changes the level of a loop track, or plays a stinger. This happens at the track's next agility point (a frame at
/// which the music may change). If `position` isn't null, a stinger begins at once instead, and `position`, a frame of
/// the theme, moves back to the frame at which the stinger has to begin.
velmo_level_change velmo_track_set_level(const velmo_place& place, int32_t level_number,
                                         const velmo_transition& transition, uint32_t* position);

/// Renders one block of an audio track. Adds it to `element`, which is one of the bus's `input_buffers`. Errors: those
/// of velmo_audio_segment_blender_render.
[[nodiscard]] velmo_result velmo_track_render(velmo_track* track, velmo_buffer** element);

void velmo_track_reset_runtime_state(velmo_track* track);
