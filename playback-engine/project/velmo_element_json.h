// Functions that write and read the parts of a project, such as its buses and themes. docs/engine-project.md describes
// the format. The reading functions add the elements to the mixer. If they fail, some elements may already have been
// added. The caller must hold the mixer lock.
#pragma once

#include "project/velmo_deserializer.h"
#include "project/velmo_serializer.h"
#include "velmo_music.h"

struct velmo_transition_option;

void velmo_transition_preset_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_serializer_parse_transition_presets(velmo_mixer* mixer, const json_value* root);

/// These two functions write and read the transition options of one element, such as a theme or a track.
void velmo_transition_option_array_serialize(velmo_serializer* out,
                                             const velmo_vector<velmo_transition_option>& options);
[[nodiscard]] velmo_result velmo_transition_option_array_deserialize(velmo_mixer* mixer, const json_value* object,
                                                                     const velmo_source_filter& scope);

void velmo_audio_file_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_audio_file_array_deserialize(velmo_mixer* mixer, const json_value* root);
void velmo_midi_file_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_midi_file_array_deserialize(velmo_mixer* mixer, const json_value* root);
void velmo_generator_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_generator_array_deserialize(velmo_mixer* mixer, const json_value* root);

void velmo_theme_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_theme_array_deserialize(velmo_mixer* mixer, const json_value* root);
void velmo_track_group_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_track_group_array_deserialize(velmo_mixer* mixer, const json_value* root);

// When a project is loaded, read the buses before the tracks and generators, and the slots of the buses after them.

void velmo_bus_array_serialize(velmo_serializer* out);
/// Writes a reference to the bus at `index`. If there is no such bus, stores the error velmo_error_busnotfound in
/// `out`.
void velmo_serializer_append_bus_reference(velmo_serializer* out, int64_t index);
[[nodiscard]] velmo_result velmo_bus_array_deserialize(velmo_mixer* mixer, const json_value* root);
[[nodiscard]] velmo_result velmo_bus_slot_array_deserialize(velmo_mixer* mixer, const json_value* root);

// In the functions for events, `theme_before` is the index of the theme that plays before the event, or -1 if none is
// playing.

void velmo_action_preset_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_action_preset_array_deserialize(velmo_mixer* mixer, const json_value* root);
/// Writes the members of the event, without the braces around them.
void velmo_event_serialize(velmo_serializer* out, const velmo_event& event, int32_t theme_before);
[[nodiscard]] velmo_result velmo_serializer_parse_event(velmo_mixer* mixer, const json_value* object,
                                                        int32_t theme_before, velmo_event* event);
