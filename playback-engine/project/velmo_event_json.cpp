// Saves and loads the events and action presets of a project.
#include "project/velmo_element_json.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_action_preset.h"
#include "music/velmo_event.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "music/velmo_track_group.h"
#include "music/velmo_transition_preset.h"

#include <cstring>

namespace
{

/// Writes a reference to the element at `index`. A negative index is written as a number. For a stinger, it means
/// "none", and for a track group, it means "all tracks".
template <typename T>
void write_optional_reference(velmo_serializer* out, const char* key, const velmo_vector<T>& list, int32_t index,
                              velmo_result not_found)
{
    // Index 0 is the first element, so only values below zero take the number branch. For example,
    // -1 is stored as the number -1, and read_optional_reference gets it back because it tries a
    // plain integer first.
    if (index < 0)
        velmo_serializer_append_int64(out, key, index);
    else
        velmo_serializer_append_reference(out, key, list, index, not_found);
}

// Writes the members of theme and track events that read_theme_event reads back. `theme_before` is
// the theme index that applies before this event. It is only needed to find the list of tracks
// that contains the stinger.
void write_theme_event(velmo_serializer* out, const velmo_event& event, int32_t theme_before)
{
    const velmo_mixer* mixer = out->mixer;
    velmo_serializer_append_reference(out, "theme", mixer->themes, event.theme, velmo_error_themenotfound);
    // `event.theme` is used as an index into the themes below. If the reference to the theme
    // couldn't be written, the function has to stop before that access.
    if (out->result != velmo_success)
        return;
    velmo_serializer_append_int64(out, "level", event.level);
    // A track event refers to one track of its own theme, and this track is mandatory. Otherwise,
    // the event refers to a track group, where a negative index is allowed.
    if (event.type == velmo_event_type_track)
        velmo_serializer_append_reference(out, "track", mixer->themes[event.theme].tracks, event.track,
                                          velmo_error_invalidinput);
    else
        write_optional_reference(out, "tracks", mixer->track_groups, event.tracks, velmo_error_trackgroupnotfound);
    velmo_serializer_append_int64(out, "bar", event.bar);
    velmo_serializer_append_int64(out, "max_time", event.max_time);
    // The index of the stinger counts the tracks of the theme that velmo_event_get_stinger_theme
    // picks, which needn't be `event.theme`. read_theme_event must pick the theme in the same way.
    // Otherwise, the reference would be resolved in the wrong list of tracks.
    write_optional_reference(out, "stinger", mixer->themes[velmo_event_get_stinger_theme(event, theme_before)].tracks,
                             event.stinger, velmo_error_invalidinput);
}

// Writes the members that read_ramp_event expects. The bus, slot and time are common to both kinds
// of ramp. In between, a send volume ramp has a volume, and other ramps have the number of an
// effect parameter and its value.
void write_ramp_event(velmo_serializer* out, const velmo_event& event)
{
    velmo_serializer_append_bus_reference(out, event.bus);
    velmo_serializer_append_int64(out, "slot", event.slot);
    if (event.type == velmo_event_type_send_volume)
        velmo_serializer_append_double(out, "volume", event.volume);
    else
    {
        velmo_serializer_append_int64(out, "parameter", event.parameter);
        velmo_serializer_append_effect_parameter(out, "value", event.value);
    }
    velmo_serializer_append_int64(out, "time", event.time);
}

/// Checks the event in the same way as when it is loaded. Otherwise, a single invalid event could make the saved
/// project unusable.
velmo_result validate_as_when_loading(velmo_mixer* mixer, const velmo_event& event, int32_t theme_before)
{
    // read_count refuses negative times when the project is loaded, so a time of -1 has to be
    // refused here too. The two times belong to different kinds of events, so each one is only
    // checked for its own kind.
    if ((velmo_event_is_ramp(event) && event.time < 0) || (velmo_event_sets_theme(event) && event.max_time < 0))
        return velmo_error_invalidinput;
    // The function gets the address of the parameter, which is a copy. Whatever it stores there
    // doesn't reach the caller, which advances its own theme with velmo_event_get_theme_after.
    return velmo_event_validate(mixer, &theme_before, {&event, 1}, false);
}

// Writes one preset and follows the theme through its events. What an event's stinger refers to
// can depend on the theme that the previous events have left behind, so the events can't be
// written independently of each other.
void velmo_action_preset_serialize(velmo_serializer* out, velmo_action_preset& preset)
{
    velmo_serializer_append_json_string(out, "name", preset.name);
    velmo_serializer_append_uuid(out, &preset.uuid);
    int32_t theme = preset.required_initial_theme;
    // A negative index means that the preset doesn't require a theme. In this case, the member is
    // left out, and read_action_preset keeps the value of a newly added preset.
    if (theme >= 0)
        velmo_serializer_append_reference(out, "theme", out->mixer->themes, theme);

    // The lambda captures `theme` by reference and changes it. If velmo_event_get_theme_after
    // returns 5 for the first event, the second event is checked and written with 5 as the theme
    // before it. So the theme must not advance until the current event has been written.
    const auto write = [&theme](velmo_serializer* serializer, const velmo_event& event)
    {
        velmo_serializer_fail(serializer, validate_as_when_loading(serializer->mixer, event, theme));
        velmo_event_serialize(serializer, event, theme);
        theme = velmo_event_get_theme_after(event, theme);
    };
    velmo_object_array_serialize(out, "events", preset.events, write);
}

// Turns the position from velmo_serializer_resolve_object_reference, which starts at 1, into an
// index that starts at 0. Position 3 becomes index 2. Position 0 means that nothing was found. It
// becomes -1, and the function returns false.
template <typename T>
bool read_reference(const json_value* object, const char* key, const velmo_vector<T>& list, int32_t* index)
{
    *index = static_cast<int32_t>(velmo_serializer_resolve_object_reference(object, key, list)) - 1;
    return *index >= 0;
}

// Reads what write_optional_reference has written. A plain integer is taken as the index itself,
// so -1 stays -1. It has to be tried first, because read_reference treats a negative index as a
// failure.
template <typename T>
bool read_optional_reference(const json_value* object, const char* key, const velmo_vector<T>& list, int32_t* index)
{
    return velmo_serializer_find_json_integer(object, key, index) || read_reference(object, key, list, index);
}

// Reads an integer from `lowest` to INT32_MAX, both included. Stinger events pass 1 as the lowest
// level, while the other callers accept 0.
bool read_count(const json_value* object, const char* key, int32_t* count, int32_t lowest = 0)
{
    return velmo_serializer_find_json_integer(object, key, count, lowest, INT32_MAX);
}

// Reads the members of theme and track events. The type of the event must already be set, because
// it decides which members are expected. The order matters too: the theme comes first, because the
// tracks and the highest bar depend on it, and the stinger comes last.
velmo_result read_theme_event(velmo_mixer* mixer, const json_value* object, int32_t theme_before, velmo_event* event)
{
    if (!read_reference(object, "theme", mixer->themes, &event->theme))
        return velmo_error_themenotfound;
    const velmo_theme& theme = mixer->themes[event->theme];
    if (!read_count(object, "level", &event->level))
        return velmo_error_invalidinput;
    // A theme event must have "tracks", and a track event must have "track". The member that
    // doesn't belong to the type isn't read, so it keeps the value from the reset in
    // velmo_serializer_parse_event.
    if (event->type == velmo_event_type_theme &&
        !read_optional_reference(object, "tracks", mixer->track_groups, &event->tracks))
        return velmo_error_trackgroupnotfound;
    if (event->type == velmo_event_type_track && !read_reference(object, "track", theme.tracks, &event->track))
        return velmo_error_tracknotfound;
    // The upper limit is included. With a theme of 4 bars, bar 4 is accepted and bar 5 is refused.
    if (!velmo_serializer_find_json_integer(object, "bar", &event->bar, 0, theme.bars) ||
        !read_count(object, "max_time", &event->max_time))
        return velmo_error_invalidinput;

    // The choice of the theme depends on the event as well as on `theme_before`, so the members
    // above must be filled in before this call.
    const velmo_theme& stinger_theme = mixer->themes[velmo_event_get_stinger_theme(*event, theme_before)];
    return read_optional_reference(object, "stinger", stinger_theme.tracks, &event->stinger)
               ? velmo_success
               : velmo_error_tracknotfound;
}

// Here, the stinger is saved by its name and not as a reference to a track. No list of the mixer
// is needed to read it.
velmo_result read_stinger_event(const json_value* object, velmo_event* event)
{
    const char* name = velmo_serializer_find_json_string(object, "stinger");
    // The name must be checked before it is copied, because `stinger_name` has a fixed capacity.
    // The level must be at least 1, whereas a theme event may have level 0.
    if (!velmo_is_valid_name(name) || !read_count(object, "level", &event->level, 1))
        return velmo_error_invalidinput;
    velmo_copy_name(event->stinger_name, name);
    return velmo_success;
}

// Reads the members that write_ramp_event has written. The type must already be set, because it
// decides between a volume and an effect parameter.
velmo_result read_ramp_event(velmo_mixer* mixer, const json_value* object, velmo_event* event)
{
    if (!read_reference(object, "bus", mixer->buses, &event->bus))
        return velmo_error_busnotfound;
    // Slots count from 0, so the highest valid slot is one less than the number of slots per bus.
    if (!velmo_serializer_find_json_integer(object, "slot", &event->slot, 0, velmo_slots_per_bus - 1) ||
        !read_count(object, "time", &event->time))
        return velmo_error_invalidinput;
    if (event->type == velmo_event_type_send_volume)
        return velmo_serializer_find_json_double(object, "volume", &event->volume) ? velmo_success
                                                                                   : velmo_error_invalidinput;
    // Parameter numbers go from 0 to 255. A value of 256 is refused here.
    if (!velmo_serializer_find_json_integer(object, "parameter", &event->parameter, 0, UINT8_MAX))
        return velmo_error_invalidinput;
    return velmo_serializer_parse_effect_parameter(velmo_serializer_find_json_value(object, "value"), &event->value);
}

// Adds an empty preset to the mixer first, and then fills it in. If a later step fails, the
// incomplete preset stays in the list. velmo_mixer_deserialize removes it by clearing the mixer
// after a failure.
velmo_result read_action_preset(velmo_mixer* mixer, const json_value* object)
{
    if (const velmo_result result =
            velmo_mixer_add_action_preset(mixer, velmo_serializer_find_json_string(object, "name")))
        return result;
    // The pointer leads to the preset that was just added, so no other preset may be added while
    // this function uses it.
    velmo_action_preset* preset = velmo_vector_back(&mixer->action_presets);
    if (const velmo_result result = velmo_serializer_get_uuid(object, &preset->uuid))
        return result;
    const json_value* required = velmo_serializer_find_json_value(object, "theme");
    // A missing theme and a null value both mean that no theme is required. Anything else must
    // refer to an existing theme.
    if (required && required->type != json_type_null &&
        !read_reference(object, "theme", mixer->themes, &preset->required_initial_theme))
        return velmo_error_themenotfound;

    // This is a copy, so that following the events doesn't change the theme that the preset
    // requires.
    int32_t theme = preset->required_initial_theme;
    const auto read = [&](const json_value* element)
    {
        velmo_event event;
        // The event must be parsed with the theme that applies before it. velmo_event_validate
        // gets the address of `theme` and may change it for the next event, so it has to come
        // second.
        if (const velmo_result result = velmo_serializer_parse_event(mixer, element, theme, &event))
            return result;
        if (const velmo_result result = velmo_event_validate(mixer, &theme, {&event, 1}, false))
            return result;
        return velmo_vector_append(&preset->events, event) ? velmo_success : velmo_error_outofmemory;
    };
    return velmo_serializer_read_array(object, "events", velmo_presence::omittable, read);
}

} // namespace

void velmo_action_preset_array_serialize(velmo_serializer* out)
{
    velmo_object_array_serialize(out, "action_presets", out->mixer->action_presets, velmo_action_preset_serialize);
}

// The buses, transition presets, themes and track groups must already be in the mixer, because the
// references in the events are resolved against these lists.
velmo_result velmo_action_preset_array_deserialize(velmo_mixer* mixer, const json_value* root)
{
    return velmo_serializer_read_array(root, "action_presets", velmo_presence::omittable,
                                       [mixer](const json_value* object) { return read_action_preset(mixer, object); });
}

// Writes the common members first, and then those that depend on the type.
// velmo_serializer_parse_event takes the same branches, so a new kind of event has to be added to
// both functions.
void velmo_event_serialize(velmo_serializer* out, const velmo_event& event, int32_t theme_before)
{
    if (event.type < velmo_event_type_theme || event.type > velmo_event_type_track)
        return velmo_serializer_fail(out, velmo_error_unknown);
    velmo_serializer_append_int64(out, "type", event.type);
    velmo_serializer_append_int64(out, "flags", event.flags);
    velmo_serializer_append_int64(out, "wait", event.wait);
    // Ramp events end here, because they don't have a transition preset.
    if (velmo_event_is_ramp(event))
        return write_ramp_event(out, event);

    velmo_serializer_append_reference(out, "preset", out->mixer->transition_presets, event.preset,
                                      velmo_error_transitionpresetnotfound);
    if (velmo_event_sets_theme(event))
        return write_theme_event(out, event, theme_before);
    // The name is read from an array of limited size. strnlen stops at its capacity, even if there
    // is no null character before that.
    velmo_serializer_append_json_string(out, "stinger",
                                        {event.stinger_name, strnlen(event.stinger_name, velmo_name_capacity)});
    velmo_serializer_append_int64(out, "level", event.level);
}

// Fills in `event` step by step, so after a failure, it can contain some of the new values.
// velmo_mixer_deserialize_single_event therefore parses into a local variable.
velmo_result velmo_serializer_parse_event(velmo_mixer* mixer, const json_value* object, int32_t theme_before,
                                          velmo_event* event)
{
    *event = {};
    // The type is limited to the same range as in velmo_event_serialize. The branches below and
    // the functions they call rely on this.
    if (!velmo_serializer_find_json_integer(object, "type", &event->type, velmo_event_type_theme,
                                            velmo_event_type_track) ||
        !velmo_serializer_find_json_integer(object, "flags", &event->flags) ||
        !velmo_serializer_find_json_integer(object, "wait", &event->wait))
        return velmo_error_invalidinput;
    if (velmo_event_is_ramp(*event))
        return read_ramp_event(mixer, object, event);
    if (!read_reference(object, "preset", mixer->transition_presets, &event->preset))
        return velmo_error_transitionpresetnotfound;
    return velmo_event_sets_theme(*event) ? read_theme_event(mixer, object, theme_before, event)
                                          : read_stinger_event(object, event);
}
