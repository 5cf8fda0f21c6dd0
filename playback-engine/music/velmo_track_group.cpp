/*
 * Manages named groups of tracks, which let an event address several tracks of one theme at once.
 * A group stores the index of its theme and the indices of its member tracks, not pointers, so it
 * stays valid when the tracks move in memory. The price is that the indices must be corrected
 * whenever a theme or a track is removed, which the two hooks at the end do. Searches return
 * positions counted from 1, with 0 for "not found".
 */
#include "music/velmo_track_group.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_action_preset_references.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"

namespace
{

// The presets are told first, while the index still refers to this group. Erasing moves all later
// groups down by one.
void erase_group(velmo_mixer* mixer, uint32_t index)
{
    velmo_mixer_action_preset_hook_track_group_removal(mixer, index);
    velmo_vector_erase(&mixer->track_groups, index);
}

/// Calls `operation(velmo_track_group*, track index)`. The track must belong to the theme of the group.
template <typename Operation>
velmo_result with_group_and_track(velmo_mixer* mixer, const char* group, const char* track, Operation operation)
{
    velmo_track_group* found = velmo_find_element(mixer->track_groups, group);
    if (!found)
        return velmo_error_trackgroupnotfound;
    // The name is looked up in the group's own theme, so a track with this name in another theme
    // isn't found.
    const uint32_t position = velmo_find_by_name(mixer->themes[found->theme].tracks, track);
    return position ? operation(found, position - 1) : velmo_error_tracknotfound;
}

} // namespace

void velmo_track_group_destroy(velmo_track_group* group)
{
    velmo_vector_destroy(&group->tracks);
}

// Returns the position among the group's members, counted from 1, or 0 if the track isn't a
// member. This isn't the track's index in the theme.
uint32_t velmo_track_group_find_member(const velmo_track_group* group, uint32_t track_index)
{
    return velmo_find_position(group->tracks, [track_index](uint32_t member) { return member == track_index; });
}

uint32_t velmo_mixer_find_track_group_by_name(const velmo_mixer* mixer, const char* name)
{
    return velmo_find_by_name(mixer->track_groups, name);
}

uint32_t velmo_mixer_find_track_group_by_handle(const velmo_mixer* mixer, const velmo_track_group* handle)
{
    return velmo_find_by_handle(mixer->track_groups, handle);
}

// The group starts without members and stays tied to this theme. Group names are unique in the
// whole mixer, even across themes.
velmo_result velmo_mixer_add_track_group(velmo_mixer* mixer, const char* group, const char* theme)
{
    if (!velmo_is_valid_name(group))
        return velmo_error_invalidinput;
    if (velmo_mixer_find_track_group_by_name(mixer, group))
        return velmo_error_duplicate;
    const uint32_t theme_position = velmo_mixer_find_theme_by_name(mixer, theme);
    if (!theme_position)
        return velmo_error_themenotfound;

    velmo_track_group added{.theme = theme_position - 1};
    velmo_copy_name(added.name, group);
    velmo_vector_initialize(&added.tracks, &mixer->allocator);
    return velmo_vector_append(&mixer->track_groups, added) ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_mixer_remove_track_group(velmo_mixer* mixer, const char* group)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    const uint32_t position = velmo_mixer_find_track_group_by_name(mixer, group);
    if (!position)
        return velmo_error_trackgroupnotfound;
    erase_group(mixer, position - 1);
    return velmo_success;
}

uint32_t velmo_mixer_get_track_group_count(const velmo_mixer* mixer)
{
    return mixer->track_groups.size;
}

velmo_result velmo_mixer_get_track_group_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_get_element_name(mixer->track_groups, index, name);
}

velmo_result velmo_mixer_set_track_group_name(velmo_mixer* mixer, const char* group, const char* new_name)
{
    return velmo_rename_element(mixer->track_groups, group, new_name, velmo_error_trackgroupnotfound);
}

velmo_result velmo_mixer_get_track_group_theme(velmo_mixer* mixer, const char* group, char* theme)
{
    if (!theme)
        return velmo_error_invalidinput;
    const velmo_track_group* found = velmo_find_element(mixer->track_groups, group);
    return found ? velmo_mixer_get_theme_name(mixer, found->theme, theme) : velmo_error_trackgroupnotfound;
}

// A track can be in a group only once, so that removing one entry is enough to end its membership.
velmo_result velmo_mixer_add_track_to_track_group(velmo_mixer* mixer, const char* group, const char* track)
{
    const auto add = [](velmo_track_group* found, uint32_t track_index)
    {
        if (velmo_track_group_find_member(found, track_index))
            return velmo_error_duplicate;
        return velmo_vector_append(&found->tracks, track_index) ? velmo_success : velmo_error_outofmemory;
    };
    return with_group_and_track(mixer, group, track, add);
}

velmo_result velmo_mixer_remove_track_from_track_group(velmo_mixer* mixer, const char* group, const char* track)
{
    const auto remove = [](velmo_track_group* found, uint32_t track_index)
    {
        const uint32_t position = velmo_track_group_find_member(found, track_index);
        // The same error is returned whether the theme has no such track or the track just isn't a
        // member.
        if (!position)
            return velmo_error_tracknotfound;
        velmo_vector_erase(&found->tracks, position - 1);
        return velmo_success;
    };
    // The running check comes first, so a running mixer is reported even if the group or the track
    // doesn't exist.
    return velmo_mixer_is_running(mixer) ? velmo_error_running : with_group_and_track(mixer, group, track, remove);
}

uint32_t velmo_mixer_get_track_count_in_track_group(velmo_mixer* mixer, const char* group)
{
    const velmo_track_group* found = velmo_find_element(mixer->track_groups, group);
    return found ? found->tracks.size : 0;
}

// `index` counts the members of the group in the order in which they were added. The value stored
// there is the track's index in the theme, which leads to the name.
velmo_result velmo_mixer_get_track_in_track_group(velmo_mixer* mixer, const char* group, uint32_t index, char* track)
{
    if (!track)
        return velmo_error_invalidinput;
    const velmo_track_group* found = velmo_find_element(mixer->track_groups, group);
    if (!found)
        return velmo_error_trackgroupnotfound;
    if (index >= found->tracks.size)
        return velmo_error_invalidinput;
    return velmo_get_element_name(mixer->themes[found->theme].tracks, found->tracks[index], track);
}

// Removes the groups of the removed theme, and renumbers those of later themes. With groups for
// themes 0, 1 and 2, removing theme 1 leaves groups for themes 0 and 1.
void velmo_mixer_track_group_hook_theme_removal(velmo_mixer* mixer, uint32_t theme_index)
{
    // Goes backwards, because erasing a group moves the later ones down. Those have already been
    // handled, so none is skipped or renumbered twice.
    for (uint32_t index = mixer->track_groups.size; index-- > 0;)
    {
        uint32_t& theme = mixer->track_groups[index].theme;
        // After `erase_group`, the reference `theme` no longer belongs to this group, so it must
        // not be used again in this round.
        if (theme == theme_index)
            erase_group(mixer, index);
        else if (theme > theme_index)
            --theme;
    }
}

// Groups of other themes stay unchanged, because their indices count a different list of tracks.
void velmo_mixer_track_group_hook_track_removal(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index)
{
    for (velmo_track_group& group : mixer->track_groups)
    {
        if (group.theme != theme_index)
            continue;
        // Erasing must come before renumbering. If track 2 is removed from a group with members 2
        // and 3, member 3 remains and becomes 2. In the opposite order, both members would be 2,
        // and both would be erased.
        velmo_vector_erase_if(&group.tracks, [track_index](uint32_t member) { return member == track_index; });
        for (uint32_t& member : group.tracks)
            if (member > track_index)
                --member;
    }
}
