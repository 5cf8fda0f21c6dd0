/*
 * Edits the mixer's named lists of events and passes them on to its queue of pending events.
 * Functions look up a preset by name, check their input and then change the list or the queue.
 * Validation follows a theme index through a sequence of events, because whether an event is valid
 * can depend on the theme playing at that point. Running a preset therefore first follows the
 * events that are already pending. Starting the mixer with a preset carries out the first event
 * directly and queues the others.
 */
#include "music/velmo_action_preset.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_event.h"
#include "music/velmo_event_queue.h"
#include "music/velmo_theme.h"

#include <algorithm>

namespace
{

velmo_action_preset* find(velmo_mixer* mixer, const char* name)
{
    return velmo_find_element(mixer->action_presets, name);
}

// Takes the result of `find`, so null means that the name is unknown. Success guarantees that the
// preset has a first event.
velmo_result check_playable(const velmo_action_preset* preset)
{
    if (!preset)
        return velmo_error_actionpresetnotfound;
    return preset->events.size > 0 ? velmo_success : velmo_error_actionpresetempty;
}

bool accepts_initial_theme(const velmo_action_preset* preset, int32_t theme)
{
    return preset->required_initial_theme < 0 || preset->required_initial_theme == theme;
}

} // namespace

void velmo_action_preset_destroy(velmo_action_preset* preset)
{
    velmo_vector_destroy(&preset->events);
}

// Later events that set a theme don't matter here, because the first one already determines which
// theme precedes them.
bool velmo_action_preset_needs_explicit_theme(const velmo_action_preset& preset)
{
    const velmo_event* first = std::ranges::find_if(preset.events, velmo_event_sets_theme);
    return first != preset.events.end() && first->stinger >= 0 && preset.required_initial_theme < 0;
}

uint32_t velmo_mixer_find_action_preset_by_name(const velmo_mixer* mixer, const char* name)
{
    return velmo_find_by_name(mixer->action_presets, name);
}

velmo_result velmo_mixer_add_action_preset(velmo_mixer* mixer, const char* name)
{
    if (!velmo_is_valid_name(name))
        return velmo_error_invalidinput;
    if (find(mixer, name))
        return velmo_error_duplicate;

    // The -1 must be explicit: 0 would require the first theme.
    velmo_action_preset preset{.required_initial_theme = -1};
    velmo_copy_name(preset.name, name);
    velmo_vector_initialize(&preset.events, &mixer->allocator);
    return velmo_vector_append(&mixer->action_presets, preset) ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_mixer_remove_action_preset(velmo_mixer* mixer, const char* name)
{
    const uint32_t position = velmo_mixer_find_action_preset_by_name(mixer, name);
    if (!position)
        return velmo_error_actionpresetnotfound;
    velmo_vector_erase(&mixer->action_presets, position - 1);
    return velmo_success;
}

uint32_t velmo_mixer_get_action_preset_count(const velmo_mixer* mixer)
{
    return mixer->action_presets.size;
}

velmo_result velmo_mixer_get_action_preset_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_get_element_name(mixer->action_presets, index, name);
}

velmo_result velmo_mixer_set_action_preset_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    return velmo_rename_element(mixer->action_presets, name, new_name, velmo_error_actionpresetnotfound);
}

velmo_result velmo_mixer_set_action_preset_required_initial_theme(velmo_mixer* mixer, const char* name,
                                                                  const char* theme)
{
    velmo_action_preset* preset = find(mixer, name);
    if (!preset)
        return velmo_error_actionpresetnotfound;
    // A position of 0 becomes -1, which accepts any theme. Null or an empty name asks for exactly
    // this, so it isn't an error. The events of the preset aren't validated here, but when the
    // preset is run.
    const uint32_t position = velmo_mixer_find_theme_by_name(mixer, theme);
    preset->required_initial_theme = static_cast<int32_t>(position) - 1;
    return position || !theme || !*theme ? velmo_success : velmo_error_themenotfound;
}

velmo_result velmo_mixer_get_action_preset_required_initial_theme(velmo_mixer* mixer, const char* name, char* theme)
{
    if (!theme)
        return velmo_error_invalidinput;
    const velmo_action_preset* preset = find(mixer, name);
    // Also protects the access to `themes` below, because -1 isn't an index.
    const bool has_theme = preset && preset->required_initial_theme >= 0;
    velmo_copy_name(theme, has_theme ? mixer->themes[preset->required_initial_theme].name : "");
    return preset ? velmo_success : velmo_error_actionpresetnotfound;
}

velmo_result velmo_mixer_insert_event_in_action_preset(velmo_mixer* mixer, const char* name, uint32_t index,
                                                       const velmo_event* event)
{
    if (!event)
        return velmo_error_invalidinput;
    velmo_action_preset* preset = find(mixer, name);
    if (!preset)
        return velmo_error_actionpresetnotfound;

    // A larger index appends the event. `velmo_mixer_add_event_to_action_preset` relies on this by
    // passing UINT32_MAX.
    index = std::min(index, preset->events.size);
    int32_t theme = preset->required_initial_theme;
    // Follows the events in front of the insertion point, so that `theme` is the theme known
    // there. For index 2, these are events 0 and 1. The new event is then validated against this
    // theme. The events behind it are only checked when the preset is run.
    if (const velmo_result result = velmo_event_validate(mixer, &theme, {preset->events.data, index}, false))
        return result;
    if (const velmo_result result = velmo_event_validate(mixer, &theme, {event, 1}, false))
        return result;
    return velmo_vector_insert_copy(&preset->events, index, event) ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_mixer_add_event_to_action_preset(velmo_mixer* mixer, const char* name, const velmo_event* event)
{
    // Searches for the preset first, so an unknown name is reported even if `event` is null.
    return find(mixer, name) ? velmo_mixer_insert_event_in_action_preset(mixer, name, UINT32_MAX, event)
                             : velmo_error_actionpresetnotfound;
}

velmo_result velmo_mixer_remove_event_from_action_preset(velmo_mixer* mixer, const char* name, uint32_t index)
{
    velmo_action_preset* preset = find(mixer, name);
    if (!preset)
        return velmo_error_actionpresetnotfound;
    if (index >= preset->events.size)
        return velmo_error_invalidinput;
    velmo_vector_erase(&preset->events, index);
    return velmo_success;
}

// Returns 0 for an unknown preset as well as for an empty one.
uint32_t velmo_mixer_get_event_count_in_action_preset(velmo_mixer* mixer, const char* name)
{
    const velmo_action_preset* preset = find(mixer, name);
    return preset ? preset->events.size : 0;
}

velmo_result velmo_mixer_get_event_in_action_preset(velmo_mixer* mixer, const char* name, uint32_t index,
                                                    velmo_event* event)
{
    const velmo_action_preset* preset = find(mixer, name);
    // The index can only be compared if the preset exists. A null `event` takes precedence over an
    // unknown name.
    if (!event || (preset && index >= preset->events.size))
        return velmo_error_invalidinput;
    if (!preset)
        return velmo_error_actionpresetnotfound;
    *event = preset->events[index];
    return velmo_success;
}

velmo_result velmo_mixer_can_run_action_preset(velmo_mixer* mixer, const char* name)
{
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    const velmo_action_preset* preset = find(mixer, name);
    if (const velmo_result result = check_playable(preset))
        return result;

    // Works on a local copy of the theme index, so asking changes nothing. If theme 0 is playing
    // and a pending event switches to theme 2, a preset that requires theme 2 is accepted and one
    // that requires theme 0 is refused.
    int32_t theme = mixer->current_theme;
    if (const velmo_result result = velmo_event_validate(mixer, &theme, mixer->pending_events, true))
        return result;
    if (!accepts_initial_theme(preset, theme))
        return velmo_error_requiredthememismatch;
    return velmo_event_validate(mixer, &theme, preset->events, true);
}

velmo_result velmo_mixer_run_action_preset(velmo_mixer* mixer, const char* name)
{
    if (const velmo_result result = velmo_mixer_can_run_action_preset(mixer, name))
        return result;
    // The check above has already found the preset, so this search can't return null.
    return velmo_mixer_append_events(mixer, find(mixer, name)->events) ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_mixer_start_with_action_preset(velmo_mixer* mixer, const char* name)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    const velmo_action_preset* preset = find(mixer, name);
    if (const velmo_result result = check_playable(preset))
        return result;
    const velmo_event first = preset->events[0];
    // If the first event sets the theme, its theme is the one the preset starts from, so it must
    // meet the requirement.
    if (velmo_event_sets_theme(first) && !accepts_initial_theme(preset, first.theme))
        return velmo_error_forbidden;

    const bool has_more = preset->events.size > 1;
    // A preset with a single event is complete once the mixer has started.
    if (const velmo_result result = velmo_start(mixer, &first); result != velmo_success || !has_more)
        return result;

    // velmo_start has already carried out the first event, but running the preset queues it again. Remove this copy.
    const uint32_t repeated = mixer->pending_events.size;
    // This has to follow velmo_start, because running a preset fails if the mixer isn't running.
    // The new events are appended, so the copy of the first one lands at the old size of the
    // queue.
    const velmo_result result = velmo_mixer_run_action_preset(mixer, name);
    if (result == velmo_success)
        velmo_vector_erase(&mixer->pending_events, repeated);
    else
        static_cast<void>(velmo_stop(mixer));
    return result;
}
