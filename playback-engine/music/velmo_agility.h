// Agility points: the frames of a theme on which a change may happen. Their grid comes from the transition options of
// a place, which names at least the theme. Audio thread, under the mixer lock: no allocation, no files.
#pragma once

#include "music/velmo_place.h"

#include <cstdint>

/// How a change is to be made.
struct velmo_transition
{
    uint32_t frame_offset; ///< From the beginning of the block: nothing changes earlier.
    uint32_t preset;
    const velmo_place* override_key; ///< Whose options count in place of the source's own; may be null.
    bool use_own_key;                ///< A source may still ask for its own fade times.

    const velmo_place& key_for(const velmo_place& source) const { return override_key ? *override_key : source; }
};

/// The frames from `cursor` to the first point that is at least `start_offset` away. With `pickup`, which receives the
/// length of the place's pickup, they are those to the beginning of the first pickup that is.
uint32_t velmo_mixer_get_frames_until_agility_point(const velmo_place& place, uint32_t cursor, uint32_t start_offset,
                                                    uint32_t preset, uint32_t* pickup);

/// Where the pickup begins for the last point on or before the cursor.
uint32_t velmo_mixer_get_absolute_agility_point_frame_on_or_before_theme_cursor(const velmo_place& place,
                                                                                uint32_t cursor, uint32_t preset);

/// The frames from `cursor` to where the source is switched on or off. A stinger begins with its pickup.
uint32_t velmo_source_get_frames_until_switch(const velmo_place& source, uint32_t cursor,
                                              const velmo_transition& transition);
