// Agility points are the frames of a theme at which the music may change, such as every beat. They are defined by the
// transition options of a place: a theme, a track, a level or a variation.
//
// These functions are called on the audio thread with the mixer lock held. They don't allocate memory or access files.
#pragma once

#include "music/velmo_place.h"

#include <cstdint>

/// Describes when and how a track changes from one source to another. A source is a variation of one of the track's
/// levels.
struct velmo_transition
{
    uint32_t frame_offset; ///< The earliest frame for the change, counted from the beginning of the block.
    uint32_t preset;
    const velmo_place* override_key; ///< If not null, the options of this place apply instead of those of the source.
    bool use_own_key;                ///< True if a source may keep its own fade times even if `override_key` is set.

    const velmo_place& key_for(const velmo_place& source) const { return override_key ? *override_key : source; }
};

/// Returns the number of frames from `cursor` to the next agility point, which is a frame at which the music may
/// change. Ignores points that are less than `start_offset` frames away.
///
/// A pickup is the part of a stinger that is played before the agility point. If `pickup` isn't null, it receives the
/// length of the pickup, and the function returns the number of frames to the beginning of the pickup instead.
uint32_t velmo_mixer_get_frames_until_agility_point(const velmo_place& place, uint32_t cursor, uint32_t start_offset,
                                                    uint32_t preset, uint32_t* pickup);

/// Finds the last agility point (a frame at which the music may change) at or before `cursor`. Returns the frame at
/// which a stinger has to begin, so that its pickup ends at this point.
uint32_t velmo_mixer_get_absolute_agility_point_frame_on_or_before_theme_cursor(const velmo_place& place,
                                                                                uint32_t cursor, uint32_t preset);

/// Returns the number of frames from `cursor` until the source has to be switched on or off. For a stinger, this is the
/// time until its pickup begins.
uint32_t velmo_source_get_frames_until_switch(const velmo_place& source, uint32_t cursor,
                                              const velmo_transition& transition);
