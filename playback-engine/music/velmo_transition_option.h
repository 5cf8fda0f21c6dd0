// Transition options are settings that control when and how the music changes, such as the fade times. Each option is
// set for one place: the mixer, a theme, a track, a level or a variation. There are several transition presets, and a
// place can have different options in each preset. The caller must hold the mixer lock. velmo_music.h lists the errors.
#pragma once

#include "music/velmo_place.h"
#include "runtime/velmo_variant.h"

#include <cstdint>

/// The type of the value depends on the id. If the value is an array, the option owns it.
struct velmo_transition_option
{
    velmo_variant value;
    int32_t id;
    uint32_t preset;
};

using velmo_transition_options = velmo_vector<velmo_transition_option>;

/// Returns velmo_variant_type_none if there is no option with this id.
velmo_variant_type velmo_transition_option_get_type(int32_t id);

void velmo_transition_option_array_initialize(velmo_transition_options* options, velmo_mixer* mixer);
/// Sets the option to a copy of the value. The value may come from the same list. Returns false if there isn't enough
/// memory.
[[nodiscard]] bool velmo_transition_option_array_set(velmo_transition_options* options, int32_t id, uint32_t preset,
                                                     velmo_variant value);
[[nodiscard]] bool velmo_transition_option_array_copy(velmo_transition_options* destination,
                                                      const velmo_transition_options* source);
/// Returns null if the option isn't set. Called on the audio thread. Doesn't lock, allocate memory or access files.
const velmo_variant* velmo_transition_option_array_find(const velmo_transition_options* options, int32_t id,
                                                        uint32_t preset);

// These functions return the value of an option that applies to `place`: a theme, a track, a level or a variation, but
// not the mixer itself. If the option isn't set for this place, the value comes from the nearest parent, such as the
// track of a level. If no parent has a value either, the functions return `unset`.
//
// Called on the audio thread. They don't lock, allocate memory or access files.

double velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, double unset);
int32_t velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, int32_t unset);
bool velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, bool unset);

[[nodiscard]] velmo_result velmo_mixer_set_transition_option(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                             int32_t id, const velmo_variant* value, const char* preset,
                                                             bool exclusive);
/// `value` points into the list of options. It's valid until an option is changed.
[[nodiscard]] velmo_result velmo_mixer_get_transition_option(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                             int32_t id, const char* preset, bool exact,
                                                             const velmo_variant** value);
uint32_t velmo_mixer_get_transition_option_count(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                 const char* preset, bool exact);
[[nodiscard]] velmo_result velmo_mixer_get_transition_option_info(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                                  uint32_t index, const char* preset, bool exact,
                                                                  int32_t* id, velmo_variant_type* type, char* theme,
                                                                  char* track, int32_t* level, int32_t* variation);
[[nodiscard]] velmo_result velmo_mixer_remove_transition_options(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                                 int32_t id, const char* preset, bool exact);
