// A track is one voice of a theme: its levels, and the players of the one that sounds. Here are its record and the
// theme's list of tracks. The caller holds the mixer lock; velmo_music.h lists the errors.
#pragma once

#include "music/velmo_audio_segment_blender.h"
#include "music/velmo_level.h"
#include "music/velmo_midi_stream.h"

#include <cstdint>

struct velmo_track
{
    char name[velmo_name_capacity];
    velmo_track_type type;
    velmo_vector<velmo_transition_option> transition_options;
    velmo_vector<velmo_level> levels; ///< In the order of their numbers.
    double volume;                    ///< In dB.
    velmo_uuid uuid;

    /// Of an audio track. A loop has two, the newer first; a stinger track has one for each that may sound at once.
    velmo_vector<velmo_audio_segment_blender> blenders;

    // Of a MIDI track.
    velmo_midi_stream midi_stream;
    uint32_t output_generator; ///< 1-based; 0 is none.
    uint16_t midi_port;
    uint8_t midi_channel;
};

inline bool velmo_track_is_loop(const velmo_track* track)
{
    return track->type == velmo_track_type_audio_loop || track->type == velmo_track_type_midi_loop;
}

inline bool velmo_track_is_midi(const velmo_track* track)
{
    return track->type == velmo_track_type_midi_loop || track->type == velmo_track_type_midi_stinger;
}

/// The element destructor of a theme's `tracks`.
void velmo_track_destroy(velmo_track* track);

/// Errors: themenotfound, tracknotfound.
[[nodiscard]] velmo_result velmo_mixer_find_track(velmo_mixer* mixer, const char* theme, const char* track,
                                                  velmo_place* place);
/// The 1-based position among the theme's `tracks`, or 0.
uint32_t velmo_mixer_find_track_by_name(const velmo_mixer* mixer, uint32_t theme_index, const char* name);
uint32_t velmo_mixer_find_track_by_handle(const velmo_theme* theme, const velmo_track* handle);

/// "theme/track", the name of an audio track's bus. `name` has room for `velmo_bus_name_capacity` bytes.
void velmo_mixer_get_track_bus_name(const velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index, char* name);
/// The 1-based position of the bus with such a name, or 0.
uint32_t velmo_mixer_find_track_bus_by_name(velmo_mixer* mixer, const char* name);

[[nodiscard]] velmo_result velmo_mixer_add_track(velmo_mixer* mixer, const char* theme, const char* track,
                                                 velmo_track_type type);
[[nodiscard]] velmo_result velmo_mixer_duplicate_track(velmo_mixer* mixer, const char* theme, const char* track,
                                                       const char* new_name, bool copy_transition_options);
[[nodiscard]] velmo_result velmo_mixer_remove_track(velmo_mixer* mixer, const char* theme, const char* track);
/// For a stopped mixer and indices that exist.
[[nodiscard]] velmo_result velmo_mixer_remove_track_at(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index);
uint32_t velmo_mixer_get_track_count(velmo_mixer* mixer, const char* theme);
[[nodiscard]] velmo_result velmo_mixer_get_track_name(velmo_mixer* mixer, const char* theme, uint32_t index,
                                                      char* name);
[[nodiscard]] velmo_result velmo_mixer_get_track_index(velmo_mixer* mixer, const char* theme, const char* track,
                                                       uint32_t* index);
[[nodiscard]] velmo_result velmo_mixer_set_track_name(velmo_mixer* mixer, const char* theme, const char* track,
                                                      const char* new_name);
[[nodiscard]] velmo_result velmo_mixer_get_track_type(velmo_mixer* mixer, const char* theme, const char* track,
                                                      velmo_track_type* type);
int32_t velmo_mixer_get_greatest_level_in_theme(velmo_mixer* mixer, const char* theme);
int32_t velmo_mixer_get_greatest_level_on_track(velmo_mixer* mixer, const char* theme, const char* track);
