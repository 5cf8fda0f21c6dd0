#include "music/velmo_action_preset_references.h"

#include "mixer/velmo_names.h"
#include "music/velmo_action_preset.h"
#include "music/velmo_event.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "music/velmo_track_group.h"
#include "music/velmo_transition_preset.h"
#include "velmo_internal.h"

#include <algorithm>

namespace
{

enum class list
{
    transition_presets,
    themes,
    tracks,
    track_groups,
    buses
};

struct element
{
    list in;
    int64_t index;
    int64_t theme_index; ///< Of a track.
};

/// Calls `visit(int32_t&)` for each index of the event into the list that the element is in.
template <typename Visit>
void visit_indices(velmo_event& event, int32_t theme_before, const element& target, Visit visit)
{
    const bool sets_theme = velmo_event_sets_theme(event);
    const bool is_track = target.in == list::tracks;
    if (target.in == list::transition_presets && !velmo_event_is_ramp(event))
        visit(event.preset);
    if (target.in == list::themes && sets_theme)
        visit(event.theme);
    if (is_track && sets_theme && velmo_event_get_stinger_theme(event, theme_before) == target.theme_index)
        visit(event.stinger);
    if (is_track && event.type == velmo_event_type_track && event.theme == target.theme_index)
        visit(event.track);
    if (target.in == list::track_groups && event.type == velmo_event_type_theme)
        visit(event.tracks);
    if (target.in == list::buses && velmo_event_is_ramp(event))
        visit(event.bus);
}

template <typename Visit>
void visit_indices(velmo_action_preset& preset, const element& target, Visit visit)
{
    int32_t theme = preset.required_initial_theme;
    for (velmo_event& event : preset.events)
    {
        visit_indices(event, theme, target, visit);
        theme = velmo_event_get_theme_after(event, theme);
    }
    if (target.in == list::themes)
        visit(preset.required_initial_theme);
}

bool refers_to(velmo_action_preset& preset, const element& target)
{
    bool is_found = false;
    visit_indices(preset, target, [&](int32_t index) { is_found |= index == target.index; });
    return is_found;
}

bool refers_to_slot(const velmo_action_preset& preset, int64_t bus_index, uint8_t slot)
{
    return std::ranges::any_of(preset.events, [&](const velmo_event& event)
                               { return velmo_event_is_ramp(event) && event.bus == bus_index && event.slot == slot; });
}

/// Also through the bus of a track.
bool refers_to_track(velmo_mixer* mixer, velmo_action_preset& preset, uint32_t theme_index, uint32_t track_index)
{
    const uint32_t bus_position = velmo_mixer_find_track_bus(mixer, theme_index, track_index);
    return refers_to(preset, {list::tracks, track_index, theme_index}) ||
           (bus_position && refers_to(preset, {list::buses, bus_position - 1}));
}

void forget(velmo_mixer* mixer, const element& removed)
{
    velmo_vector_erase_if(&mixer->action_presets,
                          [&](velmo_action_preset& preset) { return refers_to(preset, removed); });
    for (velmo_action_preset& preset : mixer->action_presets)
        visit_indices(preset, removed, [&](int32_t& index) { index -= index > removed.index; });
}

/// The frame of every question. `lookup` is what finding the element gave; `test(velmo_action_preset&)` answers.
template <typename Test>
velmo_result ask(velmo_mixer* mixer, const char* name, bool* references, velmo_result lookup, Test test)
{
    if (!references)
        return velmo_error_invalidinput;
    velmo_action_preset* preset = velmo_find_element(mixer->action_presets, name);
    *references = preset && lookup == velmo_success && test(*preset);
    return preset ? lookup : velmo_error_actionpresetnotfound;
}

/// The same for an element whose 1-based position is known, or 0.
velmo_result ask_about(velmo_mixer* mixer, const char* name, bool* references, list in, uint32_t position,
                       velmo_result not_found)
{
    return ask(mixer, name, references, position ? velmo_success : not_found,
               [&](velmo_action_preset& preset) {
                   return refers_to(preset, {in, position - 1});
               });
}

} // namespace

velmo_result velmo_mixer_action_preset_references_transition_preset(velmo_mixer* mixer, const char* name,
                                                                    const char* transition_preset, bool* references)
{
    return ask_about(mixer, name, references, list::transition_presets,
                     velmo_mixer_find_transition_preset_by_name(mixer, transition_preset),
                     velmo_error_transitionpresetnotfound);
}

velmo_result velmo_mixer_action_preset_references_theme(velmo_mixer* mixer, const char* name, const char* theme,
                                                        bool* references)
{
    const uint32_t position = velmo_mixer_find_theme_by_name(mixer, theme);
    const auto test = [&](velmo_action_preset& preset)
    {
        for (uint32_t track = 0; track < mixer->themes[position - 1].tracks.size; ++track)
            if (refers_to_track(mixer, preset, position - 1, track))
                return true;
        return refers_to(preset, {list::themes, position - 1});
    };
    return ask(mixer, name, references, position ? velmo_success : velmo_error_themenotfound, test);
}

velmo_result velmo_mixer_action_preset_references_track(velmo_mixer* mixer, const char* name, const char* theme,
                                                        const char* track, bool* references)
{
    uint32_t index = 0;
    const velmo_result lookup = velmo_mixer_get_track_index(mixer, theme, track, &index);
    return ask(mixer, name, references, lookup,
               [&](velmo_action_preset& preset)
               { return refers_to_track(mixer, preset, velmo_mixer_find_theme_by_name(mixer, theme) - 1, index); });
}

velmo_result velmo_mixer_action_preset_references_user_bus(velmo_mixer* mixer, const char* name, const char* bus,
                                                           bool* references)
{
    return ask_about(mixer, name, references, list::buses, velmo_mixer_find_user_bus_by_name(mixer, bus),
                     velmo_error_busnotfound);
}

velmo_result velmo_mixer_action_preset_references_bus_slot(velmo_mixer* mixer, const char* name, const char* bus,
                                                           uint8_t slot, bool* references)
{
    uint32_t index = 0;
    velmo_result lookup = velmo_mixer_get_bus_index(mixer, bus, &index);
    if (lookup == velmo_success && slot >= velmo_slots_per_bus)
        lookup = velmo_error_invalidinput;
    return ask(mixer, name, references, lookup,
               [&](velmo_action_preset& preset) { return refers_to_slot(preset, index, slot); });
}

velmo_result velmo_mixer_action_preset_references_track_group(velmo_mixer* mixer, const char* name, const char* group,
                                                              bool* references)
{
    return ask_about(mixer, name, references, list::track_groups, velmo_mixer_find_track_group_by_name(mixer, group),
                     velmo_error_trackgroupnotfound);
}

velmo_result velmo_mixer_action_preset_references_generator(velmo_mixer* mixer, const char* name, const char* generator,
                                                            bool* references)
{
    return ask_about(mixer, name, references, list::buses, velmo_mixer_find_generator_bus_by_name(mixer, generator),
                     velmo_error_generatornotfound);
}

void velmo_mixer_action_preset_hook_transition_preset_removal(velmo_mixer* mixer, uint32_t index)
{
    forget(mixer, {list::transition_presets, index});
}

void velmo_mixer_action_preset_hook_theme_removal(velmo_mixer* mixer, uint32_t index)
{
    forget(mixer, {list::themes, index});
}

void velmo_mixer_action_preset_hook_track_removal(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index)
{
    forget(mixer, {list::tracks, track_index, theme_index});
}

void velmo_mixer_action_preset_hook_track_group_removal(velmo_mixer* mixer, uint32_t index)
{
    forget(mixer, {list::track_groups, index});
}

void velmo_mixer_action_preset_hook_bus_removal(velmo_mixer* mixer, uint32_t index)
{
    forget(mixer, {list::buses, index});
}

void velmo_mixer_action_preset_hook_bus_slot_clearing(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    velmo_vector_erase_if(&mixer->action_presets,
                          [&](const velmo_action_preset& preset) { return refers_to_slot(preset, bus_index, slot); });
}
