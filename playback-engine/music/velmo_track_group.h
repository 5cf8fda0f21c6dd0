// A track group is a named set of tracks of one theme, which an event can change together. The caller of these
// functions must hold the mixer lock. velmo_music.h lists the errors that the functions return.
#pragma once

#include "runtime/velmo_uuid.h"
#include "runtime/velmo_vector.h"

#include <cstdint>

struct velmo_track_group
{
    char name[velmo_name_capacity];
    velmo_vector<uint32_t> tracks; ///< The indices of the tracks in the theme. No index occurs twice.
    velmo_uuid uuid;
    uint32_t theme;
};

/// Frees the memory of a track group. The mixer's vector `track_groups` does this automatically when it removes an
/// element.
void velmo_track_group_destroy(velmo_track_group* group);
/// Returns the position in the group's `tracks`, counted from 1, or 0 if the track isn't in the group.
uint32_t velmo_track_group_find_member(const velmo_track_group* group, uint32_t track_index);

/// These two functions return the position in the mixer's `track_groups`, counted from 1, or 0 if the group doesn't
/// exist.
uint32_t velmo_mixer_find_track_group_by_name(const velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_find_track_group_by_handle(const velmo_mixer* mixer, const velmo_track_group* handle);

[[nodiscard]] velmo_result velmo_mixer_add_track_group(velmo_mixer* mixer, const char* group, const char* theme);
[[nodiscard]] velmo_result velmo_mixer_remove_track_group(velmo_mixer* mixer, const char* group);
uint32_t velmo_mixer_get_track_group_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_track_group_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_mixer_set_track_group_name(velmo_mixer* mixer, const char* group,
                                                            const char* new_name);
[[nodiscard]] velmo_result velmo_mixer_get_track_group_theme(velmo_mixer* mixer, const char* group, char* theme);
[[nodiscard]] velmo_result velmo_mixer_add_track_to_track_group(velmo_mixer* mixer, const char* group,
                                                                const char* track);
[[nodiscard]] velmo_result velmo_mixer_remove_track_from_track_group(velmo_mixer* mixer, const char* group,
                                                                     const char* track);
uint32_t velmo_mixer_get_track_count_in_track_group(velmo_mixer* mixer, const char* group);
[[nodiscard]] velmo_result velmo_mixer_get_track_in_track_group(velmo_mixer* mixer, const char* group, uint32_t index,
                                                                char* track);

/// Call these functions when a theme or a track is removed. The first one removes the groups of the theme, and the
/// second one removes the track from its groups. They also update the indices of later themes and tracks.
void velmo_mixer_track_group_hook_theme_removal(velmo_mixer* mixer, uint32_t theme_index);
void velmo_mixer_track_group_hook_track_removal(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index);
