/*
 * Checks a list of events against the mixer's themes, tracks, groups and presets, and starts
 * volume and effect ramps. Validation goes through the list in order and carries along the theme
 * that each event leaves in effect, because later stingers are looked up in it. Ramps are checked
 * by the same function that starts them, so both paths apply the same rules.
 */
#include "music/velmo_event.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_track.h"
#include "music/velmo_track_group.h"

#include <algorithm>

namespace
{

// Accepts null, so callers can pass on the result of a lookup directly.
velmo_result check_stinger_track(const velmo_track* track)
{
    if (!track)
        return velmo_error_tracknotfound;
    return velmo_track_is_loop(track) ? velmo_error_notastingertrack : velmo_success;
}

// The caller must have checked `event.theme` already, because it is used here as an index without
// a check.
velmo_result check_selected_tracks(velmo_mixer* mixer, const velmo_event& event)
{
    if (event.type == velmo_event_type_track)
    {
        const velmo_track* track = velmo_vector_find_at(&mixer->themes[event.theme].tracks, event.track);
        if (!track)
            return velmo_error_tracknotfound;
        return velmo_track_is_loop(track) ? velmo_success : velmo_error_notalooptrack;
    }
    // A negative index means that the event names no track group, so there is nothing to check.
    if (event.tracks < 0)
        return velmo_success;
    const velmo_track_group* group = velmo_vector_find_at(&mixer->track_groups, event.tracks);
    if (!group)
        return velmo_error_trackgroupnotfound;
    return group->theme == static_cast<uint32_t>(event.theme) ? velmo_success : velmo_error_requiredthememismatch;
}

velmo_result check_theme_event(velmo_mixer* mixer, int32_t theme_before, const velmo_event& event)
{
    const velmo_theme* theme = velmo_vector_find_at(&mixer->themes, event.theme);
    if (!theme)
        return velmo_error_themenotfound;
    if (event.level < 0)
        return velmo_error_invalidinput;
    if (const velmo_result result = check_selected_tracks(mixer, event))
        return result;
    // The limit itself is allowed: a theme with 8 bars accepts bar 8 but rejects 9.
    if (event.bar > theme->bars)
        return velmo_error_invalidinput;
    if (event.stinger < 0)
        return velmo_success;
    const velmo_theme& stinger_theme = mixer->themes[velmo_event_get_stinger_theme(event, theme_before)];
    return check_stinger_track(velmo_vector_find_at(&stinger_theme.tracks, event.stinger));
}

velmo_result check_event(velmo_mixer* mixer, int32_t theme_before, const velmo_event& event, bool check_stinger_name)
{
    // Ramps return before the preset check, because they don't use a transition preset.
    if (velmo_event_is_ramp(event))
        return velmo_event_start_ramp(mixer, event, true);
    if (!velmo_event_sets_theme(event) && event.type != velmo_event_type_stinger)
        return velmo_error_invalidinput;
    // The cast turns a negative index into a very large one, so this condition finds both kinds of invalid index.
    if (static_cast<uint32_t>(event.preset) >= mixer->transition_presets.size)
        return velmo_error_transitionpresetnotfound;
    if (velmo_event_sets_theme(event))
        return check_theme_event(mixer, theme_before, event);

    // Unlike theme events, which accept level 0, a stinger event needs at least level 1.
    if (event.level < 1 || !velmo_is_valid_name(event.stinger_name))
        return velmo_error_invalidinput;
    // Without a theme in effect, there are no tracks in which to look for the name, so only its
    // form is checked.
    if (!check_stinger_name || theme_before < 0)
        return velmo_success;
    return check_stinger_track(velmo_find_element(mixer->themes[theme_before].tracks, event.stinger_name));
}

} // namespace

// `theme_in_effect` is both input and output, and negative if there is no theme. If an event
// fails, it keeps the theme from before that event.
velmo_result velmo_event_validate(velmo_mixer* mixer, int32_t* theme_in_effect, std::span<const velmo_event> events,
                                  bool check_stinger_names)
{
    for (const velmo_event& event : events)
    {
        if (const velmo_result result = check_event(mixer, *theme_in_effect, event, check_stinger_names))
            return result;
        *theme_in_effect = velmo_event_get_theme_after(event, *theme_in_effect);
    }
    return velmo_success;
}

velmo_result velmo_event_start_ramp(velmo_mixer* mixer, const velmo_event& event, bool validate_only)
{
    char bus[velmo_bus_name_capacity];
    if (const velmo_result result = velmo_mixer_get_bus_name(mixer, static_cast<uint32_t>(event.bus), bus))
        return result;
    // The limit has to come before the cast, which would turn -1 into 4294967295 milliseconds.
    const auto milliseconds = static_cast<uint32_t>(std::max(event.time, 0));
    const uint32_t delay = velmo_event_get_delay(mixer, event);
    // Every other type is treated as an effect parameter, so callers must pass only events that
    // are ramps.
    if (event.type == velmo_event_type_send_volume)
        return velmo_mixer_set_send_volume(mixer, bus, event.slot, milliseconds, delay, validate_only, event.volume);
    return velmo_mixer_set_effect_parameter(mixer, bus, event.slot, event.parameter, event.value, milliseconds, delay,
                                            validate_only);
}

uint32_t velmo_event_get_delay(const velmo_mixer* mixer, const velmo_event& event)
{
    // Rounding up keeps the ramp from starting early: at 44100 Hz, a wait of 5 ms is 220.5 frames
    // and becomes 221.
    return velmo_round_frames_up(static_cast<double>(mixer->sample_rate) * event.wait / 1000);
}
