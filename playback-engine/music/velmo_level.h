// A track can be played at several levels of intensity. Each level has one or more variations, which take turns. The
// caller must hold the mixer lock.
#pragma once

#include "music/velmo_variation.h"

#include <cstdint>
#include <optional>

struct velmo_level
{
    velmo_vector<velmo_transition_option> transition_options;
    velmo_vector<velmo_variation> variations; ///< Sorted by number. Never empty.
    /// The indices of the variations that the current shuffle hasn't played yet.
    velmo_vector<uint32_t> shuffle_bag;
    double volume; ///< In dB.
    velmo_uuid uuid;
    int32_t number;
    /// For a shuffle, this is the variation that was played last. For a sequence, it is the variation that comes next.
    /// Counted from 1, or 0 if no variation has been chosen yet.
    uint32_t progression_state;
};

/// A `velmo_progression`: how a loop chooses its next variation each time the theme begins again. If empty, the loop
/// keeps its variation.
using velmo_turn_progression = std::optional<uint32_t>;

velmo_level velmo_level_make(velmo_mixer* mixer, int32_t number);
/// Frees the memory of a level. The vector `levels` of a track does this automatically when it removes an element.
void velmo_level_destroy(velmo_level* level);
/// Copies the variations of `source` into an empty level. Returns false if there isn't enough memory. In this case,
/// destroy the copy.
[[nodiscard]] bool velmo_level_copy(velmo_mixer* mixer, velmo_level* destination, const velmo_level* source,
                                    bool copy_transition_options);

/// Forgets which variations have been played, and reserves the memory for a shuffle. Call this before the mixer starts,
/// because the audio thread mustn't allocate memory. Returns false if there isn't enough memory.
[[nodiscard]] bool velmo_level_reset_progression_state(velmo_level* level);

// The following functions are called on the audio thread. They don't lock, allocate memory or access files.

bool velmo_level_has_silent_variations(const velmo_level* level);
/// Returns the index of the variation that the level of `place` plays next. `position` is the current frame of the
/// theme.
uint32_t velmo_level_get_next_variation_index(const velmo_place& place, uint32_t position, uint32_t preset);
/// `mode` is a `velmo_progression`. For any other value, returns the first variation.
uint32_t velmo_level_get_next_variation_index_by_progression(velmo_mixer* mixer, velmo_level* level, uint32_t mode);
/// Call this for a loop that is playing, each time its theme begins again. If `progression` has a value, changes
/// `source` to the variation that comes next. Otherwise, does nothing.
void velmo_source_take_next_variation(velmo_place* source, velmo_turn_progression progression);
