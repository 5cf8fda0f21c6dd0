// Transition options: typed settings that steer where and how the music changes. Each belongs to a transition preset
// and lies in the list of one place. The caller holds the mixer lock; velmo_music.h lists the errors.
#pragma once

#include "music/velmo_place.h"
#include "runtime/velmo_variant.h"

#include <cstdint>

/// The value has the type that belongs to the id, and owns its array.
struct velmo_transition_option
{
    velmo_variant value;
    int32_t id;
    uint32_t preset;
};

using velmo_transition_options = velmo_vector<velmo_transition_option>;

/// None for a number that is no option's.
velmo_variant_type velmo_transition_option_get_type(int32_t id);

void velmo_transition_option_array_initialize(velmo_transition_options* options, velmo_mixer* mixer);
/// Sets or replaces an option with a copy of the value, which may be one of the list's. False when memory runs out.
[[nodiscard]] bool velmo_transition_option_array_set(velmo_transition_options* options, int32_t id, uint32_t preset,
                                                     velmo_variant value);
[[nodiscard]] bool velmo_transition_option_array_copy(velmo_transition_options* destination,
                                                      const velmo_transition_options* source);
/// Null when it isn't set. Audio thread: no locks, no allocation, no files.
const velmo_variant* velmo_transition_option_array_find(const velmo_transition_options* options, int32_t id,
                                                        uint32_t preset);

// What holds for a place below the mixer: the value of the narrowest scope that has one, else `unset`.
// Audio thread: no locks, no allocation, no files.

double velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, double unset);
int32_t velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, int32_t unset);
bool velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, bool unset);

[[nodiscard]] velmo_result velmo_mixer_set_transition_option(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                             int32_t id, const velmo_variant* value, const char* preset,
                                                             bool exclusive);
/// `value` is valid until options change.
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
