/*
 * Manages the list of tracks in each theme: adding, duplicating, removing, renaming and looking
 * up. Lookups by name yield a position counted from 1, with 0 for "not found", and callers
 * subtract 1 to get an index. An audio track also gets a bus that refers to it by theme index and
 * track index. Adding therefore undoes the track if the bus can't be made, and removing has to
 * renumber whatever refers to later tracks. Tracks are added and removed only while the mixer is
 * stopped.
 */
#include "music/velmo_track.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_action_preset_references.h"
#include "music/velmo_theme.h"
#include "music/velmo_track_group.h"
#include "music/velmo_transition_option.h"

#include <algorithm>
#include <memory>

namespace
{

constexpr uint32_t loop_blenders = 2;
constexpr uint32_t stinger_blenders = 8;

// Returns false if memory runs out. All vectors are initialized before the first step that can
// fail, so the caller can pass the track to `velmo_track_destroy` in either case.
bool velmo_track_initialize(velmo_track* track, velmo_mixer* mixer, const char* name, velmo_track_type type)
{
    *track = {.type = type};
    velmo_copy_name(track->name, name);
    velmo_transition_option_array_initialize(&track->transition_options, mixer);
    velmo_vector_initialize(&track->levels, &mixer->allocator, velmo_level_destroy);
    velmo_vector_initialize(&track->blenders, &mixer->allocator, velmo_audio_segment_blender_reset);
    // MIDI tracks keep an empty list of blenders, because they play through `midi_stream`.
    if (velmo_track_is_midi(track))
        return true;
    if (!velmo_vector_resize(&track->blenders, velmo_track_is_loop(track) ? loop_blenders : stinger_blenders))
        return false;
    // Gives each blender a defined initial state, whatever the resize left in the storage.
    std::ranges::uninitialized_value_construct(track->blenders);
    return true;
}

// Appends copies of the levels to `destination`, which is expected to have none yet. Copying them
// in order keeps the list sorted by number. On failure, the levels copied so far stay in place,
// and the caller has to remove the track.
bool velmo_track_copy(velmo_mixer* mixer, velmo_track* destination, const velmo_track* source,
                      bool copy_transition_options)
{
    for (const velmo_level& level : source->levels)
    {
        velmo_level* copy = velmo_vector_append(&destination->levels, velmo_level_make(mixer, level.number));
        if (!copy || !velmo_level_copy(mixer, copy, &level, copy_transition_options))
            return false;
    }
    return !copy_transition_options ||
           velmo_transition_option_array_copy(&destination->transition_options, &source->transition_options);
}

// Relies on the levels being sorted by number, so the last one is the greatest. A track without
// levels counts as 0.
int32_t get_greatest_level(const velmo_track& track)
{
    return track.levels.size > 0 ? velmo_vector_back(&track.levels)->number : 0;
}

} // namespace

void velmo_track_destroy(velmo_track* track)
{
    velmo_vector_destroy(&track->blenders);
    velmo_vector_destroy(&track->levels);
    velmo_vector_destroy(&track->transition_options);
}

// If the theme exists but the track doesn't, `place` still holds the theme, with a null track.
velmo_result velmo_mixer_find_track(velmo_mixer* mixer, const char* theme, const char* track, velmo_place* place)
{
    *place = {velmo_find_element(mixer->themes, theme)};
    if (!place->theme)
        return velmo_error_themenotfound;
    place->track = velmo_find_element(place->theme->tracks, track);
    return place->track ? velmo_success : velmo_error_tracknotfound;
}

// `theme_index` isn't checked, so it must refer to an existing theme.
uint32_t velmo_mixer_find_track_by_name(const velmo_mixer* mixer, uint32_t theme_index, const char* name)
{
    return velmo_find_by_name(mixer->themes[theme_index].tracks, name);
}

uint32_t velmo_mixer_find_track_by_handle(const velmo_theme* theme, const velmo_track* handle)
{
    return velmo_find_by_handle(theme->tracks, handle);
}

void velmo_mixer_get_track_bus_name(const velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index, char* name)
{
    const velmo_theme& theme = mixer->themes[theme_index];
    // `stpcpy` returns the address of the terminating zero, so each part is written directly
    // behind the one before, as in "t/drums".
    velmo_copy_name(stpcpy(stpcpy(name, theme.name), "/"), theme.tracks[track_index].name);
}

uint32_t velmo_mixer_find_track_bus_by_name(velmo_mixer* mixer, const char* name)
{
    const char* slash = std::strchr(name, '/');
    char theme[velmo_name_capacity] = {};
    // The comparison is strict so that at least one zero byte remains behind the copied name. A
    // longer name isn't copied at all, which keeps the write inside the array.
    if (const auto length = static_cast<size_t>(slash - name); length < sizeof theme)
        std::memcpy(theme, name, length);

    uint32_t track_index = 0;
    if (velmo_mixer_get_track_index(mixer, theme, slash + 1, &track_index) != velmo_success)
        return 0;
    // Subtracting 1 can't wrap around here, because the track index was found, and that requires
    // the theme to exist.
    return velmo_mixer_find_track_bus(mixer, velmo_mixer_find_theme_by_name(mixer, theme) - 1, track_index);
}

velmo_result velmo_mixer_add_track(velmo_mixer* mixer, const char* theme, const char* track, velmo_track_type type)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!velmo_is_valid_name(track))
        return velmo_error_invalidinput;
    const uint32_t theme_position = velmo_mixer_find_theme_by_name(mixer, theme);
    if (!theme_position)
        return velmo_error_themenotfound;
    velmo_vector<velmo_track>* tracks = &mixer->themes[theme_position - 1].tracks;
    if (velmo_find_by_name(*tracks, track))
        return velmo_error_duplicate;

    velmo_track added;
    // If both steps succeed, `added` must not be destroyed, because the element in the vector is
    // now responsible for the memory. It is destroyed here only when the vector didn't take it.
    if (!velmo_track_initialize(&added, mixer, track, type) || !velmo_vector_append(tracks, added))
    {
        velmo_track_destroy(&added);
        return velmo_error_outofmemory;
    }
    // MIDI tracks have no bus, so they are complete at this point.
    if (velmo_track_is_midi(&added))
        return velmo_success;
    const velmo_result result = velmo_mixer_add_track_bus(mixer, theme_position - 1, tracks->size - 1, false, false);
    // Removes the new track again, so that no audio track is left without a bus. It is still the
    // last element.
    if (result != velmo_success)
        velmo_vector_pop_back(tracks);
    return result;
}

// Adds an empty track of the same type, then fills it. A running mixer and a name that is already
// in use are detected by `velmo_mixer_add_track`, before anything has changed.
velmo_result velmo_mixer_duplicate_track(velmo_mixer* mixer, const char* theme, const char* track, const char* new_name,
                                         bool copy_transition_options)
{
    if (!velmo_is_valid_name(theme) || !velmo_is_valid_name(track) || !velmo_is_valid_name(new_name))
        return velmo_error_invalidinput;
    velmo_place source;
    if (const velmo_result result = velmo_mixer_find_track(mixer, theme, track, &source))
        return result;

    // Remember the index, because adding a track may move the existing tracks in memory.
    velmo_vector<velmo_track>& tracks = source.theme->tracks;
    const uint32_t source_index = velmo_vector_index_of(&tracks, source.track);
    // The type is read before the call adds the track. After the call, `source.track` may point to
    // old memory and must not be used. `tracks` stays valid, because the theme itself doesn't
    // move.
    if (const velmo_result result = velmo_mixer_add_track(mixer, theme, new_name, source.track->type))
        return result;
    if (velmo_track_copy(mixer, velmo_vector_back(&tracks), &tracks[source_index], copy_transition_options))
        return velmo_success;
    // Removes the partly filled track together with its bus. The result is ignored, because the
    // caller should learn about the lack of memory.
    static_cast<void>(velmo_mixer_remove_track(mixer, theme, new_name));
    return velmo_error_outofmemory;
}

velmo_result velmo_mixer_remove_track(velmo_mixer* mixer, const char* theme, const char* track)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    uint32_t track_index = 0;
    if (const velmo_result result = velmo_mixer_get_track_index(mixer, theme, track, &track_index))
        return result;
    return velmo_mixer_remove_track_at(mixer, velmo_mixer_find_theme_by_name(mixer, theme) - 1, track_index);
}

// Everything that refers to tracks by index is updated before the track itself is erased. The
// track is erased even if removing the bus returns an error, and that error is then returned.
velmo_result velmo_mixer_remove_track_at(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index)
{
    // Both hooks need the index while it still means the track being removed. The second one also
    // renumbers the members of track groups.
    velmo_mixer_action_preset_hook_track_removal(mixer, theme_index, track_index);
    velmo_mixer_track_group_hook_track_removal(mixer, theme_index, track_index);

    // The bus must be found and removed before the renumbering below. Otherwise, the bus of the
    // next track would have the same index. A position of 0 is normal for a MIDI track.
    const uint32_t bus_position = velmo_mixer_find_track_bus(mixer, theme_index, track_index);
    const velmo_result result = bus_position ? velmo_mixer_remove_bus(mixer, bus_position - 1) : velmo_success;
    // Closes the gap in the numbering. If track 1 of four audio tracks is removed, the buses of
    // tracks 2 and 3 now refer to 1 and 2.
    for (velmo_bus& bus : mixer->buses)
        if (bus.kind == velmo_bus_kind_track && bus.theme_index == theme_index && bus.track_index > track_index)
            --bus.track_index;
    velmo_vector_erase(&mixer->themes[theme_index].tracks, track_index);
    return result;
}

uint32_t velmo_mixer_get_track_count(velmo_mixer* mixer, const char* theme)
{
    const velmo_theme* found = velmo_find_element(mixer->themes, theme);
    return found ? found->tracks.size : 0;
}

velmo_result velmo_mixer_get_track_name(velmo_mixer* mixer, const char* theme, uint32_t index, char* name)
{
    const velmo_theme* found = velmo_find_element(mixer->themes, theme);
    return found ? velmo_get_element_name(found->tracks, index, name) : velmo_error_themenotfound;
}

// Position 0 stands for "not found" in both calls, and is turned into the error that is passed
// along with it.
velmo_result velmo_mixer_get_track_index(velmo_mixer* mixer, const char* theme, const char* track, uint32_t* index)
{
    const uint32_t theme_position = velmo_mixer_find_theme_by_name(mixer, theme);
    if (!theme_position)
        return velmo_position_to_index(0, velmo_error_themenotfound, index);
    return velmo_position_to_index(velmo_mixer_find_track_by_name(mixer, theme_position - 1, track),
                                   velmo_error_tracknotfound, index);
}

velmo_result velmo_mixer_set_track_name(velmo_mixer* mixer, const char* theme, const char* track, const char* new_name)
{
    velmo_theme* found = velmo_find_element(mixer->themes, theme);
    if (!found)
        return velmo_error_themenotfound;
    const velmo_result result = velmo_rename_element(found->tracks, track, new_name, velmo_error_tracknotfound);
    // A missing track takes precedence over a new name that is already in use. If "a" doesn't
    // exist and "b" does, renaming "a" to "b" reports tracknotfound and not duplicate.
    return result == velmo_error_duplicate && !velmo_find_by_name(found->tracks, track) ? velmo_error_tracknotfound
                                                                                        : result;
}

velmo_result velmo_mixer_get_track_type(velmo_mixer* mixer, const char* theme, const char* track,
                                        velmo_track_type* type)
{
    velmo_place place;
    const velmo_result result = velmo_mixer_find_track(mixer, theme, track, &place);
    if (result == velmo_success)
        velmo_store_if_not_null(type, place.track->type);
    return result;
}

// Returns -1 if the theme doesn't exist, which differs from 0 for a theme without tracks or
// levels.
int32_t velmo_mixer_get_greatest_level_in_theme(velmo_mixer* mixer, const char* theme)
{
    const velmo_theme* found = velmo_find_element(mixer->themes, theme);
    if (!found)
        return -1;
    int32_t greatest = 0;
    for (const velmo_track& track : found->tracks)
        greatest = std::max(greatest, get_greatest_level(track));
    return greatest;
}

// Returns -1 if the theme or the track doesn't exist, and 0 if the track has no levels.
int32_t velmo_mixer_get_greatest_level_on_track(velmo_mixer* mixer, const char* theme, const char* track)
{
    velmo_place place;
    return velmo_mixer_find_track(mixer, theme, track, &place) == velmo_success ? get_greatest_level(*place.track) : -1;
}
