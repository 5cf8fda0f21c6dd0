// A track is one part of a theme, such as the drums. It has several levels of intensity, and plays one of them at a
// time. This file contains the struct `velmo_track`, and the functions for the list of tracks. The caller of these
// functions must hold the mixer lock. velmo_music.h lists the errors that the functions return.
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
    velmo_vector<velmo_level> levels; ///< Sorted by number.
    double volume;                    ///< In dB.
    velmo_uuid uuid;

    /// The players of an audio track. A loop track has two of them, because it can crossfade. The first one plays the
    /// newer source. A stinger track has one player for each stinger that can sound at the same time.
    velmo_vector<velmo_audio_segment_blender> blenders;

    // The following members are used only by MIDI tracks.
    velmo_midi_stream midi_stream;
    /// The position in the mixer's `generators`, counted from 1, or 0 if the track has no output.
    uint32_t output_generator;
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

/// Frees the memory of a track. The vector `tracks` of a theme does this automatically when it removes an element.
void velmo_track_destroy(velmo_track* track);

/// Stores the theme and the track in `place`. Errors: themenotfound, tracknotfound.
[[nodiscard]] velmo_result velmo_mixer_find_track(velmo_mixer* mixer, const char* theme, const char* track,
                                                  velmo_place* place);
/// These two functions return the position in the theme's `tracks`, counted from 1, or 0 if the track doesn't exist.
uint32_t velmo_mixer_find_track_by_name(const velmo_mixer* mixer, uint32_t theme_index, const char* name);
uint32_t velmo_mixer_find_track_by_handle(const velmo_theme* theme, const velmo_track* handle);

/// Writes the name of an audio track's bus, which is "theme/track". `name` must have room for `velmo_bus_name_capacity`
/// bytes.
void velmo_mixer_get_track_bus_name(const velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index, char* name);
/// Returns the position in the mixer's `buses`, counted from 1, or 0 if the bus doesn't exist. The name must contain a
/// "/".
uint32_t velmo_mixer_find_track_bus_by_name(velmo_mixer* mixer, const char* name);

[[nodiscard]] velmo_result velmo_mixer_add_track(velmo_mixer* mixer, const char* theme, const char* track,
                                                 velmo_track_type type);
[[nodiscard]] velmo_result velmo_mixer_duplicate_track(velmo_mixer* mixer, const char* theme, const char* track,
                                                       const char* new_name, bool copy_transition_options);
[[nodiscard]] velmo_result velmo_mixer_remove_track(velmo_mixer* mixer, const char* theme, const char* track);
/// The mixer must be stopped, and both indices must exist.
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
