// A theme is a piece with a tempo, a time signature, a length and tracks. A running mixer plays exactly one, and its
// effects follow that theme's tempo. The caller holds the mixer lock; the public headers list the errors.
#pragma once

#include "runtime/velmo_uuid.h"
#include "runtime/velmo_vector.h"

#include <cstdint>

struct velmo_track;
struct velmo_transition_option;

struct velmo_theme
{
    char name[velmo_name_capacity];
    velmo_vector<velmo_transition_option> transition_options;
    velmo_vector<velmo_track> tracks;
    double volume; ///< In dB.
    double initial_bpm;
    velmo_mixer* mixer;
    velmo_uuid uuid;
    uint32_t cursor; ///< The frame being played; it wraps at `length`.
    uint32_t length; ///< In frames; 0 until it is first calculated, then at least 1.
    uint16_t numerator;
    uint16_t denominator;
    uint16_t bars;
};

/// The element destructor of the mixer's `themes`.
void velmo_theme_destroy(velmo_theme* theme);

/// The 1-based position in `themes`, or 0.
uint32_t velmo_mixer_find_theme_by_name(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_find_theme_by_handle(const velmo_mixer* mixer, const velmo_theme* handle);

[[nodiscard]] velmo_result velmo_mixer_add_theme(velmo_mixer* mixer, const char* name, uint16_t numerator,
                                                 uint16_t denominator, uint16_t bars, double bpm);
[[nodiscard]] velmo_result velmo_mixer_remove_theme(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_get_theme_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_theme_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_mixer_set_theme_name(velmo_mixer* mixer, const char* name, const char* new_name);
[[nodiscard]] velmo_result velmo_mixer_get_theme_basic_info(velmo_mixer* mixer, const char* name, double* bpm,
                                                            uint16_t* numerator, uint16_t* denominator, uint16_t* bars);
[[nodiscard]] velmo_result velmo_mixer_set_theme_basic_info(velmo_mixer* mixer, const char* name, uint16_t numerator,
                                                            uint16_t denominator, uint16_t bars, double bpm);
[[nodiscard]] velmo_result velmo_mixer_get_theme_length_in_seconds(velmo_mixer* mixer, const char* name,
                                                                   double* seconds);
[[nodiscard]] velmo_result velmo_mixer_convert_seconds_to_bars_and_beats(velmo_mixer* mixer, const char* name,
                                                                         int16_t* bar, double* beat, double seconds);
int32_t velmo_mixer_get_active_theme_index(velmo_mixer* mixer, double* seconds);

// A theme keeps no meta events: adding one does nothing, and no index names one.

[[nodiscard]] velmo_result velmo_mixer_add_meta_event(velmo_mixer* mixer, const char* theme);
uint32_t velmo_mixer_get_meta_event_count(velmo_mixer* mixer, const char* theme);
[[nodiscard]] velmo_result velmo_mixer_get_meta_event(velmo_mixer* mixer, const char* theme, uint32_t index);
[[nodiscard]] velmo_result velmo_mixer_remove_meta_event(velmo_mixer* mixer, const char* theme, uint32_t index);
