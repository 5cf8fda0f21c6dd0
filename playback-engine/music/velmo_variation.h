// A track is a loop or a stinger, and has several levels of intensity. Each level has one or more variations, which
// take turns. A variation of a loop consists of segments: files that are placed on the bars of the theme. A variation
// of a stinger is a single file. The caller of these functions must hold the mixer lock.
#pragma once

#include "music/velmo_place.h"
#include "runtime/velmo_uuid.h"

#include <cstdint>

struct velmo_variation
{
    velmo_vector<velmo_transition_option> transition_options;
    velmo_vector<velmo_audio_segment> segments; ///< Sorted by their bars, which never overlap.
    double volume;                              ///< In dB.
    velmo_uuid uuid;
    int32_t number;
};

velmo_variation velmo_variation_make(velmo_mixer* mixer, int32_t number);
/// Frees the memory of a variation. The vector `variations` of a level does this automatically when it removes an
/// element.
void velmo_variation_destroy(velmo_variation* variation);
/// Copies the segments of `source` into an empty variation. Returns false if there isn't enough memory. In this case,
/// destroy the copy.
[[nodiscard]] bool velmo_variation_copy(velmo_variation* destination, const velmo_variation* source,
                                        bool copy_transition_options);

/// Adds an audio or MIDI file to the variation. For a stinger, the bars are ignored. An audio file that isn't in the
/// mixer's list yet is opened, to check that it can be read. Errors: velmo_error_segmentoutofrange,
/// velmo_error_overlap, velmo_error_outofmemory, and the errors of reading the file.
[[nodiscard]] velmo_result velmo_variation_add_audio_segment(const velmo_place& source, const char* path,
                                                             uint16_t start_bar, uint16_t length_in_bars);
/// Returns invalidinput if there is no segment with this index.
velmo_result velmo_variation_remove_audio_segment(velmo_variation* variation, uint32_t index);
