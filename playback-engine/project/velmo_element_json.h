// The members of the project's root, each with the function that writes it and the one that reads it; the format is in
// docs/engine-project.md. A reader adds to the mixer and may stop half-way. The caller holds the mixer lock.
#pragma once

#include "project/velmo_deserializer.h"
#include "project/velmo_serializer.h"
#include "velmo_music.h"

struct velmo_transition_option;

// Transitions

void velmo_transition_preset_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_serializer_parse_transition_presets(velmo_mixer* mixer, const json_value* root);

/// The options of one scope, as a member of that scope's object.
void velmo_transition_option_array_serialize(velmo_serializer* out,
                                             const velmo_vector<velmo_transition_option>& options);
[[nodiscard]] velmo_result velmo_transition_option_array_deserialize(velmo_mixer* mixer, const json_value* object,
                                                                     const velmo_source_filter& scope);

// Files and generators

void velmo_audio_file_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_audio_file_array_deserialize(velmo_mixer* mixer, const json_value* root);
void velmo_midi_file_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_midi_file_array_deserialize(velmo_mixer* mixer, const json_value* root);
void velmo_generator_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_generator_array_deserialize(velmo_mixer* mixer, const json_value* root);

// Themes with all that they hold, and track groups

void velmo_theme_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_theme_array_deserialize(velmo_mixer* mixer, const json_value* root);
void velmo_track_group_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_track_group_array_deserialize(velmo_mixer* mixer, const json_value* root);

// Buses. They are read before their owners, who then find them, and their slots after those.

void velmo_bus_array_serialize(velmo_serializer* out);
/// Fails with busnotfound for an index beyond the list.
void velmo_serializer_append_bus_reference(velmo_serializer* out, int64_t index);
[[nodiscard]] velmo_result velmo_bus_array_deserialize(velmo_mixer* mixer, const json_value* root);
[[nodiscard]] velmo_result velmo_bus_slot_array_deserialize(velmo_mixer* mixer, const json_value* root);

// Action presets and their events. `theme_before` is the theme that plays before the event, or -1.

void velmo_action_preset_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_action_preset_array_deserialize(velmo_mixer* mixer, const json_value* root);
/// Appends the members of the event's object.
void velmo_event_serialize(velmo_serializer* out, const velmo_event& event, int32_t theme_before);
[[nodiscard]] velmo_result velmo_serializer_parse_event(velmo_mixer* mixer, const json_value* object,
                                                        int32_t theme_before, velmo_event* event);
