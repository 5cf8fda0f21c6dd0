// What a track does while the mixer runs: it chooses a source for a level, hands it to its players, and renders.
// Audio thread, under the mixer lock; it waits and allocates no more than its streams do.
#pragma once

#include "music/velmo_track.h"

#include <cstdint>

struct velmo_buffer;

struct velmo_level_change
{
    bool is_taken;
    velmo_place source; ///< As far as one was chosen.
    uint32_t frames;    ///< From the beginning of the block until the change is complete.
};

/// The 1-based position in `levels` of what the track of the place plays for that number; 0 for silence.
uint32_t velmo_track_absolute_level_to_level_index(const velmo_place& place, int32_t level_number, uint32_t preset);

/// Whether a change could be taken now. An `immediate` one doesn't replace another that is still pending.
bool velmo_track_can_change(const velmo_mixer* mixer, const velmo_track* track, bool immediate);

/// Changes the level of a loop track, or plays a stinger. With `position` a stinger begins at once, and that frame of
/// the theme is moved back to where it has to be for this; otherwise the theme's cursor counts.
velmo_level_change velmo_track_set_level(const velmo_place& place, int32_t level_number,
                                         const velmo_transition& transition, uint32_t* position);

/// Adds one block of an audio track to an element of its bus's table. Errors: those of a blender.
[[nodiscard]] velmo_result velmo_track_render(velmo_track* track, velmo_buffer** element);

void velmo_track_reset_runtime_state(velmo_track* track);
