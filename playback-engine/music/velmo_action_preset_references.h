// Finds out which elements an action preset refers to. Its events contain the indices of themes, tracks and other
// elements. When an element is removed, the functions below correct these indices. The caller must hold the mixer lock.
// velmo_music.h lists the errors.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

[[nodiscard]] velmo_result velmo_mixer_action_preset_references_transition_preset(velmo_mixer* mixer, const char* name,
                                                                                  const char* transition_preset,
                                                                                  bool* references);
[[nodiscard]] velmo_result velmo_mixer_action_preset_references_theme(velmo_mixer* mixer, const char* name,
                                                                      const char* theme, bool* references);
[[nodiscard]] velmo_result velmo_mixer_action_preset_references_track(velmo_mixer* mixer, const char* name,
                                                                      const char* theme, const char* track,
                                                                      bool* references);
[[nodiscard]] velmo_result velmo_mixer_action_preset_references_user_bus(velmo_mixer* mixer, const char* name,
                                                                         const char* bus, bool* references);
[[nodiscard]] velmo_result velmo_mixer_action_preset_references_bus_slot(velmo_mixer* mixer, const char* name,
                                                                         const char* bus, uint8_t slot,
                                                                         bool* references);
[[nodiscard]] velmo_result velmo_mixer_action_preset_references_track_group(velmo_mixer* mixer, const char* name,
                                                                            const char* group, bool* references);
[[nodiscard]] velmo_result velmo_mixer_action_preset_references_generator(velmo_mixer* mixer, const char* name,
                                                                          const char* generator, bool* references);

// Call these functions before an element is removed. They remove the action presets that refer to the element, and
// update the indices in all other presets. If the element has its own bus, also call
// velmo_mixer_action_preset_hook_bus_removal before this bus is removed.

void velmo_mixer_action_preset_hook_transition_preset_removal(velmo_mixer* mixer, uint32_t index);
void velmo_mixer_action_preset_hook_theme_removal(velmo_mixer* mixer, uint32_t index);
void velmo_mixer_action_preset_hook_track_removal(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index);
void velmo_mixer_action_preset_hook_track_group_removal(velmo_mixer* mixer, uint32_t index);
void velmo_mixer_action_preset_hook_bus_removal(velmo_mixer* mixer, uint32_t index);
void velmo_mixer_action_preset_hook_bus_slot_clearing(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);
