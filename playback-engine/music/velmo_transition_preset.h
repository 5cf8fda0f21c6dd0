// A transition preset is a named set of transition options. Events refer to a preset by its index. The caller of these
// functions must hold the mixer lock. velmo_music.h lists the errors that the functions return.
#pragma once

#include "runtime/velmo_uuid.h"
#include "velmo_tables.h"

#include <cstdint>

inline constexpr const char* velmo_default_transition_preset_name = "default";

struct velmo_transition_preset
{
    char name[velmo_name_capacity];
    velmo_uuid uuid;
};

/// Returns the position in the mixer's `transition_presets`, counted from 1, or 0 if the preset doesn't exist. A null
/// or empty name stands for "default".
uint32_t velmo_mixer_find_transition_preset_by_name(const velmo_mixer* mixer, const char* name);

[[nodiscard]] velmo_result velmo_mixer_add_transition_preset(velmo_mixer* mixer, const char* name,
                                                             const char* copy_from);
[[nodiscard]] velmo_result velmo_mixer_remove_transition_preset(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_get_transition_preset_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_transition_preset_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_mixer_set_transition_preset_name(velmo_mixer* mixer, const char* name,
                                                                  const char* new_name);
