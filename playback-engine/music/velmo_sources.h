// Adds, copies and removes sources, and sets their volumes. A track has several levels of intensity, and each level has
// one or more variations. A source is one of these variations. The caller of these functions must hold the mixer lock.
// velmo_music.h lists the errors that the functions return.
#pragma once

#include "music/velmo_place.h"

#include <cstdint>

/// Returns true for volumes from -80 to 48 dB.
bool velmo_is_valid_source_volume(double decibels);
/// Returns the sum of the volumes of the theme, the track, the level and the variation, in dB. The result is limited to
/// the valid range. Called on the audio thread. Doesn't lock, allocate memory or access files.
double velmo_source_get_total_volume(const velmo_place& source);

[[nodiscard]] velmo_result velmo_mixer_add_loop_source(velmo_mixer* mixer, const velmo_source_filter* source);
[[nodiscard]] velmo_result velmo_mixer_add_loop_source_segment(velmo_mixer* mixer, const velmo_source_filter* source,
                                                               const char* path, uint16_t start_bar,
                                                               uint16_t length_in_bars);
[[nodiscard]] velmo_result velmo_mixer_add_stinger_source(velmo_mixer* mixer, const velmo_source_filter* source,
                                                          const char* path);
[[nodiscard]] velmo_result velmo_mixer_remove_segment(velmo_mixer* mixer, const velmo_source_filter* source,
                                                      uint32_t index);
[[nodiscard]] velmo_result velmo_mixer_remove_sources(velmo_mixer* mixer, const velmo_source_filter* filter);
[[nodiscard]] velmo_result velmo_mixer_copy_sources(velmo_mixer* mixer, const velmo_source_filter* source,
                                                    const velmo_source_filter* destination,
                                                    bool copy_transition_options);
[[nodiscard]] velmo_result velmo_mixer_set_source_volume(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                         double volume);
[[nodiscard]] velmo_result velmo_mixer_get_source_volume(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                         double* volume);
