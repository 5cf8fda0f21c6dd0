/*
 * Answers whether an action preset refers to a given element of the mixer, and keeps the presets
 * consistent when such an element is removed. The queries look up the element by name, turn its
 * position into an index and test the events of one preset. The removal hooks use the same tests
 * on all presets: those that refer to the removed element are erased, and the indexes in the
 * others are then adjusted. Themes and tracks need extra care, because a preset can also name a
 * theme as its required initial theme.
 */
#include "music/velmo_action_preset_references.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_action_preset.h"
#include "music/velmo_event_references.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "music/velmo_track_group.h"
#include "music/velmo_transition_preset.h"

#include <algorithm>
#include <utility>

namespace
{

using event_test = bool (*)(const velmo_event& event, uint32_t index);
using event_update = void (*)(velmo_event* event, uint32_t index);

// An empty preset refers to nothing.
bool refers_to(const velmo_action_preset& preset, event_test test, uint32_t index)
{
    return std::ranges::any_of(preset.events, [&](const velmo_event& event) { return test(event, index); });
}

bool refers_to_slot(const velmo_action_preset& preset, uint32_t bus_index, uint8_t slot)
{
    return std::ranges::any_of(preset.events, [&](const velmo_event& event)
                               { return velmo_event_references_bus_slot(event, bus_index, slot); });
}

bool refers_to_theme(const velmo_mixer* mixer, const velmo_action_preset& preset, uint32_t index)
{
    // A required theme counts as a reference, even if no event mentions it. `std::cmp_equal`
    // compares the signed and the unsigned value correctly, so -1 matches no index.
    return std::cmp_equal(preset.required_initial_theme, index) ||
           std::ranges::any_of(preset.events, [&](const velmo_event& event)
                               { return velmo_event_references_theme(mixer, event, index); });
}

// The events have to be visited in order. A track index only has a meaning within a theme, and
// `theme` carries the theme known so far from one event to the next. It starts with the required
// theme, or with -1 if that is open.
bool refers_to_track(const velmo_mixer* mixer, const velmo_action_preset& preset, uint32_t theme_index,
                     uint32_t track_index)
{
    int32_t theme = preset.required_initial_theme;
    for (const velmo_event& event : preset.events)
        if (velmo_event_references_track(mixer, event, theme_index, track_index, &theme))
            return true;
    return false;
}

// Expects that no preset refers to the removed element any more, so only references to other
// elements have to be adjusted.
void renumber(velmo_mixer* mixer, event_update update, uint32_t removed)
{
    for (velmo_action_preset& preset : mixer->action_presets)
        for (velmo_event& event : preset.events)
            update(&event, removed);
}

void forget(velmo_mixer* mixer, event_test test, event_update update, uint32_t removed)
{
    // Erasing must come before renumbering. Otherwise a reference to the element behind the
    // removed one would already have moved down to `removed`, and its preset would be erased by
    // mistake.
    velmo_vector_erase_if(&mixer->action_presets,
                          [&](const velmo_action_preset& preset) { return refers_to(preset, test, removed); });
    renumber(mixer, update, removed);
}

/// Finds out whether the action preset `name` refers to an element, such as a theme or a track. Stores the result of
/// `test(const velmo_action_preset&)` in `references`.
///
/// The caller has already searched for the element, and passes the result of this search as `lookup`. If the search has
/// failed, this function returns the same error.
template <typename Test>
velmo_result ask(velmo_mixer* mixer, const char* name, bool* references, velmo_result lookup, Test test)
{
    if (!references)
        return velmo_error_invalidinput;
    // The order of the conditions matters: `test` only runs after a successful lookup, so the
    // tests may compute `position - 1` without checking for 0. In every error case from here on,
    // `references` is set to false.
    velmo_action_preset* preset = velmo_find_element(mixer->action_presets, name);
    *references = preset && lookup == velmo_success && test(*preset);
    // An unknown preset takes precedence over an unknown element.
    return preset ? lookup : velmo_error_actionpresetnotfound;
}

/// Finds out whether the action preset `name` refers to an element, such as a theme or a bus. `position` is the
/// position of this element in the mixer's list, counted from 1. If it is 0, the element doesn't exist, and the
/// function returns `not_found`.
velmo_result check_reference_by_position(velmo_mixer* mixer, const char* name, bool* references, event_test test,
                                         uint32_t position, velmo_result not_found)
{
    return ask(mixer, name, references, position ? velmo_success : not_found,
               [&](const velmo_action_preset& preset) { return refers_to(preset, test, position - 1); });
}

} // namespace

velmo_result velmo_mixer_action_preset_references_transition_preset(velmo_mixer* mixer, const char* name,
                                                                    const char* transition_preset, bool* references)
{
    return check_reference_by_position(mixer, name, references, velmo_event_references_transition_preset,
                                       velmo_mixer_find_transition_preset_by_name(mixer, transition_preset),
                                       velmo_error_transitionpresetnotfound);
}

velmo_result velmo_mixer_action_preset_references_theme(velmo_mixer* mixer, const char* name, const char* theme,
                                                        bool* references)
{
    const uint32_t position = velmo_mixer_find_theme_by_name(mixer, theme);
    // This can't use `check_reference_by_position`, because the test needs the mixer and the
    // required theme of the preset, not just its events.
    const auto test = [&](const velmo_action_preset& preset) { return refers_to_theme(mixer, preset, position - 1); };
    return ask(mixer, name, references, position ? velmo_success : velmo_error_themenotfound, test);
}

velmo_result velmo_mixer_action_preset_references_track(velmo_mixer* mixer, const char* name, const char* theme,
                                                        const char* track, bool* references)
{
    uint32_t index = 0;
    const velmo_result lookup = velmo_mixer_get_track_index(mixer, theme, track, &index);
    // The theme is searched again to get its index. This only happens if the track was found, so
    // the theme exists and its position isn't 0.
    return ask(mixer, name, references, lookup,
               [&](const velmo_action_preset& preset)
               { return refers_to_track(mixer, preset, velmo_mixer_find_theme_by_name(mixer, theme) - 1, index); });
}

velmo_result velmo_mixer_action_preset_references_user_bus(velmo_mixer* mixer, const char* name, const char* bus,
                                                           bool* references)
{
    return check_reference_by_position(mixer, name, references, velmo_event_references_user_bus,
                                       velmo_mixer_find_user_bus_by_name(mixer, bus), velmo_error_busnotfound);
}

velmo_result velmo_mixer_action_preset_references_bus_slot(velmo_mixer* mixer, const char* name, const char* bus,
                                                           uint8_t slot, bool* references)
{
    // Stays 0 if the search fails, but then it isn't used, because `ask` skips the test.
    uint32_t index = 0;
    velmo_result lookup = velmo_mixer_get_bus_index(mixer, bus, &index);
    // The slot is only checked if the bus exists, so that an unknown bus keeps its own error.
    // Valid slots run from 0 to `velmo_slots_per_bus - 1`.
    if (lookup == velmo_success && slot >= velmo_slots_per_bus)
        lookup = velmo_error_invalidinput;
    return ask(mixer, name, references, lookup,
               [&](const velmo_action_preset& preset) { return refers_to_slot(preset, index, slot); });
}

velmo_result velmo_mixer_action_preset_references_track_group(velmo_mixer* mixer, const char* name, const char* group,
                                                              bool* references)
{
    return check_reference_by_position(mixer, name, references, velmo_event_references_track_group,
                                       velmo_mixer_find_track_group_by_name(mixer, group),
                                       velmo_error_trackgroupnotfound);
}

velmo_result velmo_mixer_action_preset_references_generator(velmo_mixer* mixer, const char* name, const char* generator,
                                                            bool* references)
{
    const uint32_t position = velmo_mixer_find_generator_by_name(mixer, generator);
    // Wraps the test, because it also takes the mixer and so doesn't fit `event_test`.
    const auto test = [&](const velmo_event& event)
    { return velmo_event_references_generator(mixer, event, position - 1); };
    return ask(mixer, name, references, position ? velmo_success : velmo_error_generatornotfound,
               [&](const velmo_action_preset& preset) { return std::ranges::any_of(preset.events, test); });
}

// Like the other hooks, this takes an index counted from 0, not a position counted from 1.
void velmo_mixer_action_preset_hook_transition_preset_removal(velmo_mixer* mixer, uint32_t index)
{
    forget(mixer, velmo_event_references_transition_preset, velmo_event_update_before_transition_preset_removal, index);
}

// Does the same as `forget`, but also takes the required theme into account, both when it erases
// presets and when it moves indexes down.
void velmo_mixer_action_preset_hook_theme_removal(velmo_mixer* mixer, uint32_t index)
{
    velmo_vector_erase_if(&mixer->action_presets,
                          [&](const velmo_action_preset& preset) { return refers_to_theme(mixer, preset, index); });
    renumber(mixer, velmo_event_update_before_theme_removal, index);
    // Subtracts 1 if the comparison is true and 0 otherwise. If theme 1 is removed, a required
    // theme of 3 becomes 2, while 0 and -1 stay. A plain comparison would convert -1 to a huge
    // unsigned number and turn it into -2. Equal indexes no longer occur, because those presets
    // have been erased.
    for (velmo_action_preset& preset : mixer->action_presets)
        preset.required_initial_theme -= std::cmp_greater(preset.required_initial_theme, index);
}

void velmo_mixer_action_preset_hook_track_removal(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index)
{
    velmo_vector_erase_if(&mixer->action_presets, [&](const velmo_action_preset& preset)
                          { return refers_to_track(mixer, preset, theme_index, track_index); });
    for (velmo_action_preset& preset : mixer->action_presets)
    {
        // Starts again for each preset and follows its events, just as `refers_to_track` does, so
        // that both agree on the theme a track belongs to.
        int32_t theme = preset.required_initial_theme;
        for (velmo_event& event : preset.events)
            velmo_event_update_before_track_removal(&event, theme_index, track_index, &theme);
    }
}

void velmo_mixer_action_preset_hook_track_group_removal(velmo_mixer* mixer, uint32_t index)
{
    forget(mixer, velmo_event_references_track_group, velmo_event_update_before_track_group_removal, index);
}

void velmo_mixer_action_preset_hook_bus_removal(velmo_mixer* mixer, uint32_t index)
{
    forget(mixer, velmo_event_references_user_bus, velmo_event_update_before_user_bus_removal, index);
}

// Only erases presets. Clearing a slot doesn't shift the other slots, so there is nothing to
// renumber.
void velmo_mixer_action_preset_hook_bus_slot_clearing(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    velmo_vector_erase_if(&mixer->action_presets,
                          [&](const velmo_action_preset& preset) { return refers_to_slot(preset, bus_index, slot); });
}
