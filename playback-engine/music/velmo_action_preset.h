// An action preset is a named list of events that are queued together. The caller of these functions must hold the
// mixer lock. velmo_music.h lists the errors that the functions return.
#pragma once

#include "runtime/velmo_uuid.h"
#include "runtime/velmo_vector.h"
#include "velmo.h"

#include <cstdint>

struct velmo_action_preset
{
    char name[velmo_name_capacity];
    velmo_vector<velmo_event> events;
    velmo_uuid uuid;
    /// The index of the theme that must be playing when the preset is run. -1 if any theme may be playing.
    int32_t required_initial_theme;
};

/// Frees the memory of a preset. The mixer's vector `action_presets` does this automatically when it removes an
/// element.
void velmo_action_preset_destroy(velmo_action_preset* preset);
/// Returns true if `required_initial_theme` must be set, but isn't. It must be set if the first event that selects a
/// theme also has a stinger. The stinger is a track of the old theme, so the old theme must be known.
bool velmo_action_preset_needs_explicit_theme(const velmo_action_preset& preset);

/// Returns the position in the mixer's `action_presets`, counted from 1, or 0 if the preset doesn't exist.
uint32_t velmo_mixer_find_action_preset_by_name(const velmo_mixer* mixer, const char* name);

[[nodiscard]] velmo_result velmo_mixer_add_action_preset(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_mixer_remove_action_preset(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_get_action_preset_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_action_preset_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_mixer_set_action_preset_name(velmo_mixer* mixer, const char* name,
                                                              const char* new_name);
[[nodiscard]] velmo_result velmo_mixer_set_action_preset_required_initial_theme(velmo_mixer* mixer, const char* name,
                                                                                const char* theme);
[[nodiscard]] velmo_result velmo_mixer_get_action_preset_required_initial_theme(velmo_mixer* mixer, const char* name,
                                                                                char* theme);

[[nodiscard]] velmo_result velmo_mixer_insert_event_in_action_preset(velmo_mixer* mixer, const char* name,
                                                                     uint32_t index, const velmo_event* event);
[[nodiscard]] velmo_result velmo_mixer_add_event_to_action_preset(velmo_mixer* mixer, const char* name,
                                                                  const velmo_event* event);
[[nodiscard]] velmo_result velmo_mixer_remove_event_from_action_preset(velmo_mixer* mixer, const char* name,
                                                                       uint32_t index);
uint32_t velmo_mixer_get_event_count_in_action_preset(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_mixer_get_event_in_action_preset(velmo_mixer* mixer, const char* name, uint32_t index,
                                                                  velmo_event* event);

[[nodiscard]] velmo_result velmo_mixer_can_run_action_preset(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_mixer_run_action_preset(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_mixer_start_with_action_preset(velmo_mixer* mixer, const char* name);
