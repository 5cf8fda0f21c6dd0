// A theme is a piece of music with a tempo, a time signature, a length and tracks. A running mixer always plays exactly
// one theme, and its effects follow the tempo of this theme. The caller must hold the mixer lock. velmo.h and
// velmo_music.h list the errors.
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
    uint32_t cursor; ///< The current position in frames. When it reaches `length`, it returns to 0.
    uint32_t length; ///< In frames. 0 until it's calculated for the first time, then at least 1.
    uint16_t numerator;
    uint16_t denominator;
    uint16_t bars;
};

/// Frees the memory of a theme. The mixer's vector `themes` does this automatically when it removes an element.
void velmo_theme_destroy(velmo_theme* theme);

/// These two functions return the position in the mixer's `themes`, counted from 1, or 0 if the theme doesn't exist.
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

// Meta events aren't supported. Adding one does nothing, and a theme never has any.

[[nodiscard]] velmo_result velmo_mixer_add_meta_event(velmo_mixer* mixer, const char* theme);
uint32_t velmo_mixer_get_meta_event_count(velmo_mixer* mixer, const char* theme);
[[nodiscard]] velmo_result velmo_mixer_get_meta_event(velmo_mixer* mixer, const char* theme, uint32_t index);
[[nodiscard]] velmo_result velmo_mixer_remove_meta_event(velmo_mixer* mixer, const char* theme, uint32_t index);
