// Implements the public functions of velmo_music.h, except those that get and set transition options. Each function
// locks the mixer and calls the internal function that does the work.
#include "velmo_music.h"

#include "midi/velmo_midi_file.h"
#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_action_preset.h"
#include "music/velmo_action_preset_references.h"
#include "music/velmo_event_queue.h"
#include "music/velmo_midi_track.h"
#include "music/velmo_source_info.h"
#include "music/velmo_sources.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "music/velmo_track_group.h"
#include "music/velmo_transition_option.h"
#include "music/velmo_transition_preset.h"

// Don't keep a theme index across this call. Playback also refers to themes by their position in
// mixer->themes, as in current_theme and outgoing_theme.
velmo_result velmo_remove_theme(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_theme, name);
}

// The size of the buffer `name` isn't passed on, so the caller has to provide enough room. The
// same holds for the other getters that write a name.
velmo_result velmo_get_theme_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_theme_name, index, name);
}

velmo_result velmo_get_theme_index(velmo_mixer* mixer, const char* name, uint32_t* index)
{
    // The finder returns a position, not a velmo_result. velmo_position_to_index makes the result
    // from it, with the given error if there is no such theme. This happens after the locked call
    // has returned, so the index is only as current as that call.
    return velmo_position_to_index(velmo_call_locked(mixer, velmo_mixer_find_theme_by_name, name),
                                   velmo_error_themenotfound, index);
}

velmo_result velmo_set_theme_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    return velmo_call_locked(mixer, velmo_mixer_set_theme_name, name, new_name);
}

// Mind the order of the arguments: the tempo comes first here, but last in
// velmo_set_theme_basic_info.
velmo_result velmo_get_theme_basic_info(velmo_mixer* mixer, const char* name, double* bpm, uint16_t* numerator,
                                        uint16_t* denominator, uint16_t* bars)
{
    return velmo_call_locked(mixer, velmo_mixer_get_theme_basic_info, name, bpm, numerator, denominator, bars);
}

velmo_result velmo_set_theme_basic_info(velmo_mixer* mixer, const char* name, uint16_t numerator, uint16_t denominator,
                                        uint16_t bars, double bpm)
{
    return velmo_call_locked(mixer, velmo_mixer_set_theme_basic_info, name, numerator, denominator, bars, bpm);
}

// The outputs `bar` and `beat` stand before the input `seconds`. The bar is signed and the beat
// can have a fraction.
velmo_result velmo_convert_seconds_to_bars_and_beats(velmo_mixer* mixer, const char* name, int16_t* bar, double* beat,
                                                     double seconds)
{
    return velmo_call_locked(mixer, velmo_mixer_convert_seconds_to_bars_and_beats, name, bar, beat, seconds);
}

// The four functions that add a track share velmo_mixer_add_track and differ only in the type they
// pass. No function here changes the type of an existing track, so it has to be right from the
// start.
velmo_result velmo_add_audio_loop_track(velmo_mixer* mixer, const char* theme, const char* track)
{
    return velmo_call_locked(mixer, velmo_mixer_add_track, theme, track, velmo_track_type_audio_loop);
}

velmo_result velmo_add_audio_stinger_track(velmo_mixer* mixer, const char* theme, const char* track)
{
    return velmo_call_locked(mixer, velmo_mixer_add_track, theme, track, velmo_track_type_audio_stinger);
}

velmo_result velmo_add_midi_loop_track(velmo_mixer* mixer, const char* theme, const char* track)
{
    return velmo_call_locked(mixer, velmo_mixer_add_track, theme, track, velmo_track_type_midi_loop);
}

velmo_result velmo_add_midi_stinger_track(velmo_mixer* mixer, const char* theme, const char* track)
{
    return velmo_call_locked(mixer, velmo_mixer_add_track, theme, track, velmo_track_type_midi_stinger);
}

// Only one theme is named, so this can't copy a track into another theme.
velmo_result velmo_duplicate_track(velmo_mixer* mixer, const char* theme, const char* track, const char* new_name,
                                   bool copy_transition_options)
{
    return velmo_call_locked(mixer, velmo_mixer_duplicate_track, theme, track, new_name, copy_transition_options);
}

velmo_result velmo_remove_track(velmo_mixer* mixer, const char* theme, const char* track)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_track, theme, track);
}

// The return type has no room for a velmo_result, so a caller doesn't learn about an error from a
// count. This holds for the other count functions too.
uint32_t velmo_get_track_count(velmo_mixer* mixer, const char* theme)
{
    return velmo_get_locked(mixer, velmo_mixer_get_track_count, theme);
}

velmo_result velmo_get_track_name(velmo_mixer* mixer, const char* theme, uint32_t index, char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_track_name, theme, index, name);
}

velmo_result velmo_get_track_index(velmo_mixer* mixer, const char* theme, const char* track, uint32_t* index)
{
    // Unlike the finders for themes, groups and presets, this internal function takes the output
    // pointer and returns a velmo_result itself, so no position has to be converted.
    return velmo_call_locked(mixer, velmo_mixer_get_track_index, theme, track, index);
}

velmo_result velmo_set_track_name(velmo_mixer* mixer, const char* theme, const char* track, const char* new_name)
{
    return velmo_call_locked(mixer, velmo_mixer_set_track_name, theme, track, new_name);
}

velmo_result velmo_get_track_type(velmo_mixer* mixer, const char* theme, const char* track, velmo_track_type* type)
{
    return velmo_call_locked(mixer, velmo_mixer_get_track_type, theme, track, type);
}

int32_t velmo_get_greatest_level_in_theme(velmo_mixer* mixer, const char* theme)
{
    // The result is a level and not a velmo_result, so a null mixer is handled before
    // velmo_call_locked. Otherwise an error code could be mistaken for a level.
    return mixer ? velmo_call_locked(mixer, velmo_mixer_get_greatest_level_in_theme, theme) : -1;
}

int32_t velmo_get_greatest_level_on_track(velmo_mixer* mixer, const char* theme, const char* track)
{
    // As for a whole theme, -1 stands for a null mixer, and any other case is left to the internal
    // function.
    return mixer ? velmo_call_locked(mixer, velmo_mixer_get_greatest_level_on_track, theme, track) : -1;
}

// The generator is given by name. If it is removed later,
// velmo_mixer_midi_track_hook_generator_removal leaves the track without an output, and this
// function has to be called again.
velmo_result velmo_set_midi_track_output_generator(velmo_mixer* mixer, const char* theme, const char* track,
                                                   const char* generator)
{
    return velmo_call_locked(mixer, velmo_mixer_set_midi_track_output_generator, theme, track, generator);
}

velmo_result velmo_get_midi_track_output_generator(velmo_mixer* mixer, const char* theme, const char* track,
                                                   char* generator)
{
    return velmo_call_locked(mixer, velmo_mixer_get_midi_track_output_generator, theme, track, generator);
}

// The last channel is 16, see velmo_last_midi_channel. The value isn't checked here but passed on
// as it is.
velmo_result velmo_set_midi_track_output_channel(velmo_mixer* mixer, const char* theme, const char* track,
                                                 uint8_t channel)
{
    return velmo_call_locked(mixer, velmo_mixer_set_midi_track_output_channel, theme, track, channel);
}

velmo_result velmo_get_midi_track_output_channel(velmo_mixer* mixer, const char* theme, const char* track,
                                                 uint8_t* channel)
{
    return velmo_call_locked(mixer, velmo_mixer_get_midi_track_output_channel, theme, track, channel);
}

// The port is set separately from the generator and the channel. A caller that changes several of
// them takes the lock once for each, so a block can be rendered in between.
velmo_result velmo_set_midi_track_output_port(velmo_mixer* mixer, const char* theme, const char* track, uint16_t port)
{
    return velmo_call_locked(mixer, velmo_mixer_set_midi_track_output_port, theme, track, port);
}

velmo_result velmo_get_midi_track_output_port(velmo_mixer* mixer, const char* theme, const char* track, uint16_t* port)
{
    return velmo_call_locked(mixer, velmo_mixer_get_midi_track_output_port, theme, track, port);
}

uint32_t velmo_get_midi_file_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_midi_file_count);
}

// This returns a pointer instead of filling a buffer of the caller, and it reports no error code.
const char* velmo_get_midi_file_name(velmo_mixer* mixer, uint32_t index)
{
    return velmo_get_locked(mixer, velmo_mixer_get_midi_file_name, index);
}

// Loaded files are kept in mixer->midi_files, and velmo_mixer_stop_music doesn't clear this
// vector. This call drops the files that aren't referenced without clearing the rest of the music.
velmo_result velmo_remove_unreferenced_midi_files(velmo_mixer* mixer)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_unreferenced_midi_files);
}

// The group comes first and the theme second. Add a track before the music starts, because
// velmo_mixer_rewind_music fails with velmo_error_trackgroupempty as long as any group has no
// tracks.
velmo_result velmo_add_track_group(velmo_mixer* mixer, const char* group, const char* theme)
{
    return velmo_call_locked(mixer, velmo_mixer_add_track_group, group, theme);
}

velmo_result velmo_remove_track_group(velmo_mixer* mixer, const char* group)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_track_group, group);
}

uint32_t velmo_get_track_group_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_track_group_count);
}

velmo_result velmo_get_track_group_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_track_group_name, index, name);
}

velmo_result velmo_get_track_group_index(velmo_mixer* mixer, const char* group, uint32_t* index)
{
    // Works like velmo_get_theme_index, but a missing group has its own error, so that callers can
    // tell which name was wrong.
    return velmo_position_to_index(velmo_call_locked(mixer, velmo_mixer_find_track_group_by_name, group),
                                   velmo_error_trackgroupnotfound, index);
}

velmo_result velmo_set_track_group_name(velmo_mixer* mixer, const char* group, const char* new_name)
{
    return velmo_call_locked(mixer, velmo_mixer_set_track_group_name, group, new_name);
}

velmo_result velmo_get_track_group_theme(velmo_mixer* mixer, const char* group, char* theme)
{
    return velmo_call_locked(mixer, velmo_mixer_get_track_group_theme, group, theme);
}

// No theme is passed, because the group already belongs to one. It is the theme that
// velmo_get_track_group_theme returns.
velmo_result velmo_add_track_to_track_group(velmo_mixer* mixer, const char* group, const char* track)
{
    return velmo_call_locked(mixer, velmo_mixer_add_track_to_track_group, group, track);
}

// If this leaves the group empty, the music can't be rewound until the group gets a track again or
// is removed.
velmo_result velmo_remove_track_from_track_group(velmo_mixer* mixer, const char* group, const char* track)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_track_from_track_group, group, track);
}

uint32_t velmo_get_track_count_in_track_group(velmo_mixer* mixer, const char* group)
{
    return velmo_get_locked(mixer, velmo_mixer_get_track_count_in_track_group, group);
}

velmo_result velmo_get_track_in_track_group(velmo_mixer* mixer, const char* group, uint32_t index, char* track)
{
    return velmo_call_locked(mixer, velmo_mixer_get_track_in_track_group, group, index, track);
}

// This takes no file. The files of a loop source come with its segments, each with a path, a first
// bar and a length in bars.
velmo_result velmo_add_loop_source(velmo_mixer* mixer, const velmo_source_filter* source)
{
    return velmo_call_locked(mixer, velmo_mixer_add_loop_source, source);
}

velmo_result velmo_add_loop_source_segment(velmo_mixer* mixer, const velmo_source_filter* source, const char* path,
                                           uint16_t start_bar, uint16_t length_in_bars)
{
    return velmo_call_locked(mixer, velmo_mixer_add_loop_source_segment, source, path, start_bar, length_in_bars);
}

// A stinger source gets its file at once and has no position in bars, so it needs no separate call
// for a segment.
velmo_result velmo_add_stinger_source(velmo_mixer* mixer, const velmo_source_filter* source, const char* path)
{
    return velmo_call_locked(mixer, velmo_mixer_add_stinger_source, source, path);
}

// The index counts within the segments of this source. Look it up again after each removal,
// because the remaining segments may have moved.
velmo_result velmo_remove_segment(velmo_mixer* mixer, const velmo_source_filter* source, uint32_t index)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_segment, source, index);
}

velmo_result velmo_remove_sources(velmo_mixer* mixer, const velmo_source_filter* filter)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_sources, filter);
}

// Both filters have the same type, so the compiler doesn't notice if they are swapped. The source
// comes first, the destination second.
velmo_result velmo_copy_sources(velmo_mixer* mixer, const velmo_source_filter* source,
                                const velmo_source_filter* destination, bool copy_transition_options)
{
    return velmo_call_locked(mixer, velmo_mixer_copy_sources, source, destination, copy_transition_options);
}

uint32_t velmo_get_source_count(velmo_mixer* mixer, const velmo_source_filter* filter)
{
    return velmo_get_locked(mixer, velmo_mixer_get_source_count, filter);
}

// Pass the same filter as to velmo_get_source_count, otherwise the index refers to a different
// list. Each call locks separately, so another thread can change the sources in between. Check the
// result even if the index was below the count.
velmo_result velmo_get_source_info(velmo_mixer* mixer, const velmo_source_filter* filter, uint32_t index,
                                   velmo_source_info* info)
{
    return velmo_call_locked(mixer, velmo_mixer_get_source_info, filter, index, info);
}

velmo_result velmo_set_source_volume(velmo_mixer* mixer, const velmo_source_filter* filter, double volume)
{
    return velmo_call_locked(mixer, velmo_mixer_set_source_volume, filter, volume);
}

velmo_result velmo_get_source_volume(velmo_mixer* mixer, const velmo_source_filter* filter, double* volume)
{
    return velmo_call_locked(mixer, velmo_mixer_get_source_volume, filter, volume);
}

// Zero doesn't mean that the music is over. velmo_mixer_is_music_idle also requires that no events
// are pending and no theme is on its way out.
uint32_t velmo_get_active_source_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_active_source_count);
}

// Sources can start and end between two calls, as the lock isn't held from the count to this
// function. So an index that was valid a moment ago may fail or refer to another source.
velmo_result velmo_get_active_source_info(velmo_mixer* mixer, uint32_t index, velmo_active_source_info* info)
{
    return velmo_call_locked(mixer, velmo_mixer_get_active_source_info, index, info);
}

// Two names are passed: first that of the new preset, then that of the preset to copy from.
velmo_result velmo_add_transition_preset(velmo_mixer* mixer, const char* name, const char* copy_from)
{
    return velmo_call_locked(mixer, velmo_mixer_add_transition_preset, name, copy_from);
}

velmo_result velmo_remove_transition_preset(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_transition_preset, name);
}

uint32_t velmo_get_transition_preset_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_transition_preset_count);
}

velmo_result velmo_get_transition_preset_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_transition_preset_name, index, name);
}

velmo_result velmo_get_transition_preset_index(velmo_mixer* mixer, const char* name, uint32_t* index)
{
    // The position of the preset is converted after the locked call. Ask for it again once presets
    // have been added or removed.
    return velmo_position_to_index(velmo_call_locked(mixer, velmo_mixer_find_transition_preset_by_name, name),
                                   velmo_error_transitionpresetnotfound, index);
}

velmo_result velmo_set_transition_preset_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    return velmo_call_locked(mixer, velmo_mixer_set_transition_preset_name, name, new_name);
}

// The count depends on `preset` and `exact` as well as on the filter. A loop over the options has
// to pass the same three values to velmo_get_transition_option_info.
uint32_t velmo_get_transition_option_count(velmo_mixer* mixer, const velmo_source_filter* filter, const char* preset,
                                           bool exact)
{
    return velmo_get_locked(mixer, velmo_mixer_get_transition_option_count, filter, preset, exact);
}

// The index stands between the filter and the preset. The parameters from `option` on are outputs,
// and the sizes of `theme` and `track` aren't passed on, so both buffers must be large enough.
velmo_result velmo_get_transition_option_info(velmo_mixer* mixer, const velmo_source_filter* filter, uint32_t index,
                                              const char* preset, bool exact, int32_t* option, velmo_variant_type* type,
                                              char* theme, char* track, int32_t* level, int32_t* variation)
{
    return velmo_call_locked(mixer, velmo_mixer_get_transition_option_info, filter, index, preset, exact, option, type,
                             theme, track, level, variation);
}

// The third argument is an option and not an index, although velmo_get_transition_option_info
// takes an index in this place. Both are integers, so a mix-up compiles.
velmo_result velmo_remove_transition_options(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t option,
                                             const char* preset, bool exact)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_transition_options, filter, option, preset, exact);
}

velmo_result velmo_queue_event(velmo_mixer* mixer, const velmo_event* event)
{
    // The last argument is true for events that are queued through the public interface.
    // velmo_mixer_start_music passes false for the event that starts the music.
    return velmo_call_locked(mixer, velmo_mixer_queue_event, event, true);
}

// Only events that are still pending are affected. velmo_mixer_stop_music clears the same vector,
// and so does velmo_mixer_start_music when it fails.
velmo_result velmo_clear_events(velmo_mixer* mixer)
{
    return velmo_call_locked(mixer, velmo_mixer_clear_events);
}

uint32_t velmo_get_event_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_event_count);
}

// Processing events during a render can change the pending ones, so an index from an earlier
// velmo_get_event_count may be out of date.
velmo_result velmo_get_event(velmo_mixer* mixer, uint32_t index, velmo_event* event)
{
    return velmo_call_locked(mixer, velmo_mixer_get_event, index, event);
}

// A preset can keep the music from starting: velmo_mixer_rewind_music fails with
// velmo_error_actionpresetneedsexplicittheme if any preset needs an explicit theme, even one that
// isn't used.
velmo_result velmo_add_action_preset(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_add_action_preset, name);
}

velmo_result velmo_remove_action_preset(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_action_preset, name);
}

uint32_t velmo_get_action_preset_count(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_action_preset_count);
}

velmo_result velmo_get_action_preset_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_action_preset_name, index, name);
}

velmo_result velmo_get_action_preset_index(velmo_mixer* mixer, const char* name, uint32_t* index)
{
    // The finder and the conversion work as for themes, and velmo_error_actionpresetnotfound
    // stands for an unknown name.
    return velmo_position_to_index(velmo_call_locked(mixer, velmo_mixer_find_action_preset_by_name, name),
                                   velmo_error_actionpresetnotfound, index);
}

velmo_result velmo_set_action_preset_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    return velmo_call_locked(mixer, velmo_mixer_set_action_preset_name, name, new_name);
}

velmo_result velmo_set_action_preset_required_initial_theme(velmo_mixer* mixer, const char* name, const char* theme)
{
    return velmo_call_locked(mixer, velmo_mixer_set_action_preset_required_initial_theme, name, theme);
}

velmo_result velmo_get_action_preset_required_initial_theme(velmo_mixer* mixer, const char* name, char* theme)
{
    return velmo_call_locked(mixer, velmo_mixer_get_action_preset_required_initial_theme, name, theme);
}

// Unlike velmo_add_event_to_action_preset, this lets the caller choose the place of the event
// among the others.
velmo_result velmo_insert_event_in_action_preset(velmo_mixer* mixer, const char* name, uint32_t index,
                                                 const velmo_event* event)
{
    return velmo_call_locked(mixer, velmo_mixer_insert_event_in_action_preset, name, index, event);
}

velmo_result velmo_add_event_to_action_preset(velmo_mixer* mixer, const char* name, const velmo_event* event)
{
    return velmo_call_locked(mixer, velmo_mixer_add_event_to_action_preset, name, event);
}

// The index is the one that velmo_get_event_in_action_preset uses. Fetch the events again after a
// removal before using another index.
velmo_result velmo_remove_event_from_action_preset(velmo_mixer* mixer, const char* name, uint32_t index)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_event_from_action_preset, name, index);
}

uint32_t velmo_get_event_count_in_action_preset(velmo_mixer* mixer, const char* name)
{
    return velmo_get_locked(mixer, velmo_mixer_get_event_count_in_action_preset, name);
}

velmo_result velmo_get_event_in_action_preset(velmo_mixer* mixer, const char* name, uint32_t index, velmo_event* event)
{
    return velmo_call_locked(mixer, velmo_mixer_get_event_in_action_preset, name, index, event);
}

// The answer holds only while the lock is held. Something can change before
// velmo_run_action_preset locks the mixer again, so its result has to be checked as well.
velmo_result velmo_can_run_action_preset(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_can_run_action_preset, name);
}

velmo_result velmo_run_action_preset(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_run_action_preset, name);
}

// This is for starting the mixer with a preset. The benchmark RealTimeFromASlowDisk calls it once
// and then uses velmo_run_action_preset for the presets that follow during playback.
velmo_result velmo_start_with_action_preset(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_start_with_action_preset, name);
}

// The returned velmo_result tells whether the question could be answered, and `references` holds
// the answer. Read it only after velmo_success. The other functions that look for references work
// in the same way.
velmo_result velmo_action_preset_references_transition_preset(velmo_mixer* mixer, const char* name,
                                                              const char* transition_preset, bool* references)
{
    return velmo_call_locked(mixer, velmo_mixer_action_preset_references_transition_preset, name, transition_preset,
                             references);
}

velmo_result velmo_action_preset_references_theme(velmo_mixer* mixer, const char* name, const char* theme,
                                                  bool* references)
{
    return velmo_call_locked(mixer, velmo_mixer_action_preset_references_theme, name, theme, references);
}

// The track is looked up by its theme and its name together, because a track name alone doesn't
// say which theme is meant.
velmo_result velmo_action_preset_references_track(velmo_mixer* mixer, const char* name, const char* theme,
                                                  const char* track, bool* references)
{
    return velmo_call_locked(mixer, velmo_mixer_action_preset_references_track, name, theme, track, references);
}

velmo_result velmo_action_preset_references_user_bus(velmo_mixer* mixer, const char* name, const char* bus,
                                                     bool* references)
{
    return velmo_call_locked(mixer, velmo_mixer_action_preset_references_user_bus, name, bus, references);
}

// The bus and the slot identify the target together. Use velmo_action_preset_references_user_bus
// to ask about the bus as a whole.
velmo_result velmo_action_preset_references_bus_slot(velmo_mixer* mixer, const char* name, const char* bus,
                                                     uint8_t slot, bool* references)
{
    return velmo_call_locked(mixer, velmo_mixer_action_preset_references_bus_slot, name, bus, slot, references);
}

velmo_result velmo_action_preset_references_track_group(velmo_mixer* mixer, const char* name, const char* group,
                                                        bool* references)
{
    return velmo_call_locked(mixer, velmo_mixer_action_preset_references_track_group, name, group, references);
}

// Ask this for each preset before removing a generator, to find the presets that would still refer
// to its name.
velmo_result velmo_action_preset_references_generator(velmo_mixer* mixer, const char* name, const char* generator,
                                                      bool* references)
{
    return velmo_call_locked(mixer, velmo_mixer_action_preset_references_generator, name, generator, references);
}
