// A level is one step of a track's intensity, with the variations that take turns in playing it. The caller holds the
// mixer lock.
#pragma once

#include "music/velmo_variation.h"

#include <cstdint>
#include <optional>

struct velmo_level
{
    velmo_vector<velmo_transition_option> transition_options;
    velmo_vector<velmo_variation> variations; ///< In the order of their numbers; never empty.
    velmo_vector<uint32_t> shuffle_bag;       ///< The indices that a shuffle has still to draw.
    double volume;                            ///< In dB.
    velmo_uuid uuid;
    int32_t number;
    uint32_t progression_state; ///< 0 until a progression has chosen.
};

/// How a playing loop takes its next variation when the theme wraps; none keeps the one that it has.
using velmo_turn_progression = std::optional<uint32_t>;

velmo_level velmo_level_make(velmo_mixer* mixer, int32_t number);
/// The element destructor of a track's `levels`.
void velmo_level_destroy(velmo_level* level);
/// Fills an empty level with the variations of another. False when memory runs out: destroy it then.
[[nodiscard]] bool velmo_level_copy(velmo_mixer* mixer, velmo_level* destination, const velmo_level* source,
                                    bool copy_transition_options);

/// For a start: also makes room in the bag, so that no draw allocates. False when memory runs out.
[[nodiscard]] bool velmo_level_reset_progression_state(velmo_level* level);

// Audio thread, all that follow: no locks, no allocation, no files.

bool velmo_level_has_silent_variations(const velmo_level* level);
/// The variation with which the level of the place begins, at that frame of the theme.
uint32_t velmo_level_get_next_variation_index(const velmo_place& place, uint32_t position, uint32_t preset);
/// `mode` is a `velmo_progression`; any other value gives the first variation.
uint32_t velmo_level_get_next_variation_index_by_progression(velmo_mixer* mixer, velmo_level* level, uint32_t mode);
/// Gives a loop whose theme has just wrapped the variation for the new turn.
void velmo_source_begin_turn(velmo_place* source, velmo_turn_progression progression);
