/*
 * Manages the list of themes in the mixer, their basic properties and the conversion between
 * seconds and musical positions. Most functions look up the theme by name and report an error if
 * it doesn't exist. Adding or removing a theme and changing its meter, length or tempo are refused
 * while the mixer runs; reading is not. Removal has a fixed order: tracks, track groups, action
 * presets and buses are updated while the theme still has its old index, and the theme itself goes
 * last.
 */
#include "music/velmo_theme.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_action_preset_references.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_track.h"
#include "music/velmo_track_group.h"
#include "music/velmo_transition_option.h"

#include <algorithm>
#include <cmath>

namespace
{

// The tempo must be finite and at least 1, which also refuses NaN. A numerator, denominator or
// length of 0 is refused.
bool is_valid_basic_info(uint16_t numerator, uint16_t denominator, uint16_t bars, double bpm)
{
    return std::isfinite(bpm) && bpm >= 1 && numerator > 0 && denominator > 0 && bars > 0;
}

// Returns the last bar, counted from 1, that a segment of the theme covers, or 0 if there are no
// segments. Only the last segment of each variation is examined, so segments must be sorted by
// their start. A segment that starts on bar 7 and has 2 bars gives 7 + 2 - 1 = 8.
int32_t find_last_bar_in_use(const velmo_theme& theme)
{
    int32_t last_bar = 0;
    for (const velmo_track& track : theme.tracks)
        for (const velmo_level& level : track.levels)
            for (const velmo_variation& variation : level.variations)
                if (const velmo_audio_segment* last = velmo_vector_back(&variation.segments))
                    last_bar = std::max(last_bar, last->start_bar + last->length_in_bars - 1);
    return last_bar;
}

} // namespace

void velmo_theme_destroy(velmo_theme* theme)
{
    // The vector was set up with velmo_track_destroy, so this also frees what the tracks own.
    velmo_vector_destroy(&theme->tracks);
    velmo_vector_destroy(&theme->transition_options);
}

uint32_t velmo_mixer_find_theme_by_name(velmo_mixer* mixer, const char* name)
{
    return velmo_find_by_name(mixer->themes, name);
}

uint32_t velmo_mixer_find_theme_by_handle(const velmo_mixer* mixer, const velmo_theme* handle)
{
    return velmo_find_by_handle(mixer->themes, handle);
}

velmo_result velmo_mixer_add_theme(velmo_mixer* mixer, const char* name, uint16_t numerator, uint16_t denominator,
                                   uint16_t bars, double bpm)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!velmo_is_valid_name(name) || !is_valid_basic_info(numerator, denominator, bars, bpm))
        return velmo_error_invalidinput;
    if (velmo_mixer_find_theme_by_name(mixer, name))
        return velmo_error_duplicate;

    // Fields not named here become 0. The volume is therefore 0 dB, the cursor is at the start,
    // and a `length` of 0 marks the length as not yet calculated.
    velmo_theme theme{
        .initial_bpm = bpm, .mixer = mixer, .numerator = numerator, .denominator = denominator, .bars = bars};
    velmo_copy_name(theme.name, name);
    velmo_transition_option_array_initialize(&theme.transition_options, mixer);
    velmo_vector_initialize(&theme.tracks, &mixer->allocator, velmo_track_destroy);
    // The new theme goes to the end, so the indices of the existing themes don't change.
    return velmo_vector_append(&mixer->themes, theme) ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_mixer_remove_theme(velmo_mixer* mixer, const char* name)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    const uint32_t position = velmo_mixer_find_theme_by_name(mixer, name);
    if (!position)
        return velmo_error_themenotfound;

    // The search counts from 1, but the vector counts from 0.
    const uint32_t index = position - 1;
    // Goes from the last track to the first, so a removal never shifts a track that is still to be
    // visited. The comparison happens before the decrement: three tracks give 2, 1 and 0, and an
    // empty list is skipped.
    for (uint32_t track = mixer->themes[index].tracks.size; track-- > 0;)
        if (const velmo_result result = velmo_mixer_remove_track_at(mixer, index, track))
            return result;
    // Both hooks receive the old index, so they must run before the theme is erased.
    velmo_mixer_track_group_hook_theme_removal(mixer, index);
    velmo_mixer_action_preset_hook_theme_removal(mixer, index);
    // Later themes are about to move down by one place. If theme 0 is removed, a track bus with
    // theme index 1 must refer to index 0. Other kinds of buses are left alone.
    for (velmo_bus& bus : mixer->buses)
        if (bus.kind == velmo_bus_kind_track && bus.theme_index > index)
            --bus.theme_index;
    velmo_vector_erase(&mixer->themes, index);
    return velmo_success;
}

uint32_t velmo_mixer_get_theme_count(const velmo_mixer* mixer)
{
    return mixer->themes.size;
}

velmo_result velmo_mixer_get_theme_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_get_element_name(mixer->themes, index, name);
}

velmo_result velmo_mixer_set_theme_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    return velmo_rename_element(mixer->themes, name, new_name, velmo_error_themenotfound);
}

velmo_result velmo_mixer_get_theme_basic_info(velmo_mixer* mixer, const char* name, double* bpm, uint16_t* numerator,
                                              uint16_t* denominator, uint16_t* bars)
{
    const velmo_theme* theme = velmo_find_element(mixer->themes, name);
    if (!theme)
        return velmo_error_themenotfound;
    // Callers may pass null for values that they don't need.
    velmo_store_if_not_null(bpm, theme->initial_bpm);
    velmo_store_if_not_null(numerator, theme->numerator);
    velmo_store_if_not_null(denominator, theme->denominator);
    velmo_store_if_not_null(bars, theme->bars);
    return velmo_success;
}

velmo_result velmo_mixer_set_theme_basic_info(velmo_mixer* mixer, const char* name, uint16_t numerator,
                                              uint16_t denominator, uint16_t bars, double bpm)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    // A missing or empty name is invalid input here, and isn't reported as an unknown theme.
    if (!name || !*name || !is_valid_basic_info(numerator, denominator, bars, bpm))
        return velmo_error_invalidinput;
    velmo_theme* theme = velmo_find_element(mixer->themes, name);
    if (!theme)
        return velmo_error_themenotfound;
    // A theme may be shortened only down to its last used bar. If a segment ends on bar 8, 8 bars
    // are accepted and 7 are refused. Nothing has been changed at this point.
    if (bars < find_last_bar_in_use(*theme))
        return velmo_error_segmentoutofrange;

    theme->numerator = numerator;
    theme->denominator = denominator;
    theme->bars = bars;
    theme->initial_bpm = bpm;
    return velmo_success;
}

velmo_result velmo_mixer_get_theme_length_in_seconds(velmo_mixer* mixer, const char* name, double* seconds)
{
    velmo_theme* theme = velmo_find_element(mixer->themes, name);
    if (!theme)
        return velmo_error_themenotfound;
    // The length is converted to double before the division, which keeps the fraction: 72000
    // frames at 48000 frames per second are 1.5 seconds.
    if (!seconds)
        return velmo_error_invalidinput;
    *seconds = static_cast<double>(velmo_theme_calculate_total_length(theme)) / mixer->sample_rate;
    return velmo_success;
}

velmo_result velmo_mixer_convert_seconds_to_bars_and_beats(velmo_mixer* mixer, const char* name, int16_t* bar,
                                                           double* beat, double seconds)
{
    const velmo_theme* theme = velmo_find_element(mixer->themes, name);
    if (!theme)
        return velmo_error_themenotfound;
    const double absolute_beat =
        velmo_theme_convert_absolute_frame_to_absolute_beat(theme, seconds * mixer->sample_rate);
    // The second test is needed because a finite but huge number of seconds can still overflow in
    // the conversion. Both must pass before the beat is split into bars.
    if (!std::isfinite(seconds) || !std::isfinite(absolute_beat))
        return velmo_error_invalidinput;

    const velmo_bars_and_beats place = velmo_theme_convert_absolute_beat_to_bars_and_beats(theme, absolute_beat);
    // The bar is limited to 32767 before the cast, because a larger number doesn't fit in the
    // result. Bar 40000 is returned as 32767, while the beat isn't adjusted.
    velmo_store_if_not_null(bar, static_cast<int16_t>(std::min<uint32_t>(place.bar, INT16_MAX)));
    velmo_store_if_not_null(beat, place.beat);
    return velmo_success;
}

// Returns the index of the theme that counts as active. During a change this is still the outgoing
// theme, and its position comes from `outgoing_theme_position` instead of a theme's cursor.
int32_t velmo_mixer_get_active_theme_index(velmo_mixer* mixer, double* seconds)
{
    // A negative `outgoing_theme` means that no change is in progress.
    const bool is_changing = mixer->outgoing_theme >= 0;
    // If the mixer is stopped, `*seconds` keeps its old value, so the caller should initialize it.
    if (seconds && velmo_mixer_is_running(mixer))
    {
        const uint32_t frame =
            is_changing ? mixer->outgoing_theme_position : mixer->themes[mixer->current_theme].cursor;
        *seconds = static_cast<double>(frame) / mixer->sample_rate;
    }
    return is_changing ? mixer->outgoing_theme : mixer->current_theme;
}

velmo_result velmo_mixer_add_meta_event(velmo_mixer* mixer, const char* theme)
{
    return velmo_mixer_find_theme_by_name(mixer, theme) ? velmo_success : velmo_error_themenotfound;
}

uint32_t velmo_mixer_get_meta_event_count(velmo_mixer*, const char*)
{
    return 0;
}

velmo_result velmo_mixer_get_meta_event(velmo_mixer* mixer, const char* theme, uint32_t)
{
    // The index has no name because no index can be valid: an existing theme always gives the
    // error for invalid input.
    return velmo_mixer_find_theme_by_name(mixer, theme) ? velmo_error_invalidinput : velmo_error_themenotfound;
}

velmo_result velmo_mixer_remove_meta_event(velmo_mixer* mixer, const char* theme, uint32_t index)
{
    // There is nothing to remove, so a stopped mixer returns the same errors as
    // velmo_mixer_get_meta_event.
    return velmo_mixer_is_running(mixer) ? velmo_error_running : velmo_mixer_get_meta_event(mixer, theme, index);
}
