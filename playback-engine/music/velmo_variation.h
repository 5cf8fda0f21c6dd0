// A variation is one way to play a level: files on the theme's bars, or a stinger's one file. The caller holds the
// mixer lock.
#pragma once

#include "music/velmo_place.h"
#include "runtime/velmo_uuid.h"

#include <cstdint>

struct velmo_variation
{
    velmo_vector<velmo_transition_option> transition_options;
    velmo_vector<velmo_audio_segment> segments; ///< In the order of their bars, which never overlap.
    double volume;                              ///< In dB.
    velmo_uuid uuid;
    int32_t number;
};

velmo_variation velmo_variation_make(velmo_mixer* mixer, int32_t number);
/// The element destructor of a level's `variations`.
void velmo_variation_destroy(velmo_variation* variation);
/// Fills an empty variation with the segments of another. False when memory runs out: destroy it then.
[[nodiscard]] bool velmo_variation_copy(velmo_variation* destination, const velmo_variation* source,
                                        bool copy_transition_options);

/// A stinger's segment is appended. An audio file that is new to the mixer is opened, to be sure that it can be.
/// Errors: segmentoutofrange, overlap, outofmemory, those of reading the file.
[[nodiscard]] velmo_result velmo_variation_add_audio_segment(const velmo_place& source, const char* path,
                                                             uint16_t start_bar, uint16_t length_in_bars);
/// Errors: invalidinput.
velmo_result velmo_variation_remove_audio_segment(velmo_variation* variation, uint32_t index);
