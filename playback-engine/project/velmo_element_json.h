// Functions that write and read the parts of a project, such as its buses and themes. docs/engine-project.md describes
// the format. The reading functions add the elements to the mixer. If they fail, a part of the elements may already be
// there. The caller holds the mixer lock.
#pragma once

#include "project/velmo_deserializer.h"
#include "project/velmo_serializer.h"
#include "velmo_music.h"

struct velmo_transition_option;

// Transitions

void velmo_transition_preset_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_serializer_parse_transition_presets(velmo_mixer* mixer, const json_value* root);

/// The transition options that are set for one element, such as a theme or a track. They are saved as a member of this
/// element.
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

// Themes and track groups

void velmo_theme_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_theme_array_deserialize(velmo_mixer* mixer, const json_value* root);
void velmo_track_group_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_track_group_array_deserialize(velmo_mixer* mixer, const json_value* root);

// Buses. They are loaded in two steps: first the buses themselves, then the tracks and generators that they belong to,
// and finally the slots of the buses.

void velmo_bus_array_serialize(velmo_serializer* out);
/// Fails with velmo_error_busnotfound if there is no bus with this index.
void velmo_serializer_append_bus_reference(velmo_serializer* out, int64_t index);
[[nodiscard]] velmo_result velmo_bus_array_deserialize(velmo_mixer* mixer, const json_value* root);
[[nodiscard]] velmo_result velmo_bus_slot_array_deserialize(velmo_mixer* mixer, const json_value* root);

// Action presets and their events. `theme_before` is the index of the theme that plays before the event, or -1.

void velmo_action_preset_array_serialize(velmo_serializer* out);
[[nodiscard]] velmo_result velmo_action_preset_array_deserialize(velmo_mixer* mixer, const json_value* root);
/// Writes the members of the event, without the braces around them.
void velmo_event_serialize(velmo_serializer* out, const velmo_event& event, int32_t theme_before);
[[nodiscard]] velmo_result velmo_serializer_parse_event(velmo_mixer* mixer, const json_value* object,
                                                        int32_t theme_before, velmo_event* event);
