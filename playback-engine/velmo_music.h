// Adaptive music: themes whose tracks change level on the beat. music/README.md tells how the pieces work together.
//
// As in velmo.h, every function takes the mixer lock, and a failure changes nothing. A name is 1 to 31 characters
// without '/', and an output for one has room for `velmo_name_capacity` bytes. A function that takes the name of an
// element answers that kind's "not found" error; one that takes an index, or misses an output that it needs, answers
// invalidinput. Counts are 0 for a null mixer and for an unknown name.
#pragma once

#include "runtime/velmo_variant.h"
#include "velmo.h"

#include <cstdint>

struct velmo_audio_file;
struct velmo_midi_file;

enum velmo_track_type : uint32_t
{
    velmo_track_type_audio_loop = 1,
    velmo_track_type_audio_stinger = 2,
    velmo_track_type_midi_loop = 3,
    velmo_track_type_midi_stinger = 4
};

enum velmo_transition_option_id : int32_t
{
    velmo_option_fade_in_time = 1, ///< Double: milliseconds, 50 unless set.
    velmo_option_crossfade_time = 2,
    velmo_option_fade_out_time = 3,
    velmo_option_agility_interval = 4,      ///< Double: a change may happen every so many beats; 1 unless set.
    velmo_option_agility_points = 5,        ///< Doubles: the beats of the theme on which a change may happen.
    velmo_option_exact_switch = 6,          ///< Bool: no earlier place is sought at a segment's start or in a silence.
    velmo_option_pickup = 7,                ///< Double: a stinger begins so many beats before its agility point.
    velmo_option_level_rule = 8,            ///< Int32: a `velmo_level_rule`.
    velmo_option_variation_progression = 9, ///< Int32: a `velmo_progression`.
    velmo_option_stinger_choice = 10,       ///< Int32: 1 takes the variation that can begin first.
    velmo_option_progress_each_turn = 11,   ///< Bool: a loop takes its next variation whenever the theme wraps.
    velmo_option_follow_theme_fades = 12    ///< Bool: false keeps a source's own fade times when its theme jumps.
};

/// What a track plays when it lacks the level that is asked for.
enum velmo_level_rule : int32_t
{
    velmo_level_rule_higher = 0,
    velmo_level_rule_lower = 1,
    velmo_level_rule_nearest = 2,
    velmo_level_rule_towards = 3, ///< The default: up as far as the request allows, never down but to silence.
    velmo_level_rule_silence = 4
};

enum velmo_progression : int32_t
{
    velmo_progression_random = 0,
    velmo_progression_sequential = 1,
    velmo_progression_shuffle = 2 ///< The default.
};

/// Names a theme, a track, a level or a variation. What is empty or negative is open, and matches everything.
struct velmo_source_filter
{
    char theme[velmo_name_capacity] = {};
    char track[velmo_name_capacity] = {};
    int32_t level = -1;
    int32_t variation = -1;
};

/// A file on the theme's bars. A stinger's has no bars: both numbers are 0.
struct velmo_audio_segment
{
    const char* file;
    uint16_t start_bar; ///< From 1.
    uint16_t length_in_bars;

    // The engine's own: a counted reference to one of the two.
    velmo_audio_file* audio_file;
    velmo_midi_file* midi_file;
};

/// A source is one variation of one level of one track.
struct velmo_source_info
{
    uint32_t theme_index;
    uint32_t track_index;
    velmo_track_type track_type;
    int32_t level;
    int32_t variation;
    const velmo_audio_segment* segments; ///< Null without any; valid until the sources change.
    uint32_t segment_count;
};

enum velmo_source_state : uint32_t
{
    velmo_source_state_start_pending = 0,
    velmo_source_state_starting = 1,
    velmo_source_state_playing = 2,
    velmo_source_state_stop_pending = 3,
    velmo_source_state_stopping = 4
};

struct velmo_active_source_info : velmo_source_info
{
    velmo_source_state state;
    int32_t current_segment; ///< -1 when none sounds.
};

// Themes. velmo.h adds them.

/// Its tracks and track groups go with it, and the action presets that refer to any of them. Errors: running.
[[nodiscard]] velmo_result velmo_remove_theme(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_get_theme_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_get_theme_index(velmo_mixer* mixer, const char* name, uint32_t* index);
/// Errors: invalidinput, duplicate.
[[nodiscard]] velmo_result velmo_set_theme_name(velmo_mixer* mixer, const char* name, const char* new_name);
/// Outputs may be null.
[[nodiscard]] velmo_result velmo_get_theme_basic_info(velmo_mixer* mixer, const char* name, double* bpm,
                                                      uint16_t* numerator, uint16_t* denominator, uint16_t* bars);
/// Errors: running, invalidinput, segmentoutofrange.
[[nodiscard]] velmo_result velmo_set_theme_basic_info(velmo_mixer* mixer, const char* name, uint16_t numerator,
                                                      uint16_t denominator, uint16_t bars, double bpm);
/// Both count from 1, and may be null. Errors: invalidinput.
[[nodiscard]] velmo_result velmo_convert_seconds_to_bars_and_beats(velmo_mixer* mixer, const char* name, int16_t* bar,
                                                                   double* beat, double seconds);

// Tracks

/// An audio track gets the bus "theme/track", which sends to "main".
/// Errors: running, invalidinput, duplicate, busnotfound (no "main"), outofmemory.
[[nodiscard]] velmo_result velmo_add_audio_loop_track(velmo_mixer* mixer, const char* theme, const char* track);
[[nodiscard]] velmo_result velmo_add_audio_stinger_track(velmo_mixer* mixer, const char* theme, const char* track);
[[nodiscard]] velmo_result velmo_add_midi_loop_track(velmo_mixer* mixer, const char* theme, const char* track);
[[nodiscard]] velmo_result velmo_add_midi_stinger_track(velmo_mixer* mixer, const char* theme, const char* track);
/// Copies the sources, without their volumes. Errors: those of adding a track.
[[nodiscard]] velmo_result velmo_duplicate_track(velmo_mixer* mixer, const char* theme, const char* track,
                                                 const char* new_name, bool copy_transition_options);
/// The action presets that refer to it go as well. Errors: running.
[[nodiscard]] velmo_result velmo_remove_track(velmo_mixer* mixer, const char* theme, const char* track);
uint32_t velmo_get_track_count(velmo_mixer* mixer, const char* theme);
[[nodiscard]] velmo_result velmo_get_track_name(velmo_mixer* mixer, const char* theme, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_get_track_index(velmo_mixer* mixer, const char* theme, const char* track,
                                                 uint32_t* index);
/// Errors: invalidinput, duplicate.
[[nodiscard]] velmo_result velmo_set_track_name(velmo_mixer* mixer, const char* theme, const char* track,
                                                const char* new_name);
[[nodiscard]] velmo_result velmo_get_track_type(velmo_mixer* mixer, const char* theme, const char* track,
                                                velmo_track_type* type);
/// 0 without levels, -1 for an unknown name or a null mixer.
int32_t velmo_get_greatest_level_in_theme(velmo_mixer* mixer, const char* theme);
int32_t velmo_get_greatest_level_on_track(velmo_mixer* mixer, const char* theme, const char* track);

// MIDI tracks and their files. Errors: invalidfortracktype, and for the setters running.

/// An empty name is none. A track without a generator, or with a detached one, stands still.
[[nodiscard]] velmo_result velmo_set_midi_track_output_generator(velmo_mixer* mixer, const char* theme,
                                                                 const char* track, const char* generator);
[[nodiscard]] velmo_result velmo_get_midi_track_output_generator(velmo_mixer* mixer, const char* theme,
                                                                 const char* track, char* generator);
/// 1 to 16; 0 leaves each event on its own channel.
[[nodiscard]] velmo_result velmo_set_midi_track_output_channel(velmo_mixer* mixer, const char* theme, const char* track,
                                                               uint8_t channel);
[[nodiscard]] velmo_result velmo_get_midi_track_output_channel(velmo_mixer* mixer, const char* theme, const char* track,
                                                               uint8_t* channel);
[[nodiscard]] velmo_result velmo_set_midi_track_output_port(velmo_mixer* mixer, const char* theme, const char* track,
                                                            uint16_t port);
[[nodiscard]] velmo_result velmo_get_midi_track_output_port(velmo_mixer* mixer, const char* theme, const char* track,
                                                            uint16_t* port);

uint32_t velmo_get_midi_file_count(velmo_mixer* mixer);
/// Null beyond the list. The text lives until the file is removed.
const char* velmo_get_midi_file_name(velmo_mixer* mixer, uint32_t index);
/// Errors: running.
[[nodiscard]] velmo_result velmo_remove_unreferenced_midi_files(velmo_mixer* mixer);

// Track groups: tracks of one theme that an event changes together.

/// Errors: invalidinput, duplicate, outofmemory.
[[nodiscard]] velmo_result velmo_add_track_group(velmo_mixer* mixer, const char* group, const char* theme);
/// The action presets that refer to it go as well. Errors: running.
[[nodiscard]] velmo_result velmo_remove_track_group(velmo_mixer* mixer, const char* group);
uint32_t velmo_get_track_group_count(velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_get_track_group_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_get_track_group_index(velmo_mixer* mixer, const char* group, uint32_t* index);
/// Errors: invalidinput, duplicate.
[[nodiscard]] velmo_result velmo_set_track_group_name(velmo_mixer* mixer, const char* group, const char* new_name);
[[nodiscard]] velmo_result velmo_get_track_group_theme(velmo_mixer* mixer, const char* group, char* theme);
/// Errors: duplicate, outofmemory.
[[nodiscard]] velmo_result velmo_add_track_to_track_group(velmo_mixer* mixer, const char* group, const char* track);
/// Errors: running, tracknotfound (also for one that is no member).
[[nodiscard]] velmo_result velmo_remove_track_from_track_group(velmo_mixer* mixer, const char* group,
                                                               const char* track);
uint32_t velmo_get_track_count_in_track_group(velmo_mixer* mixer, const char* group);
[[nodiscard]] velmo_result velmo_get_track_in_track_group(velmo_mixer* mixer, const char* group, uint32_t index,
                                                          char* track);

// Sources. Levels and variations are numbered from 1, and come and go with their sources. A part of a filter that
// doesn't exist is an error unless a part before it is open. All that changes sources answers running.

/// A variation without segments, which is silence. Errors: invalidinput, invalidfortracktype, outofmemory.
[[nodiscard]] velmo_result velmo_add_loop_source(velmo_mixer* mixer, const velmo_source_filter* source);
/// Adds the source too if need be. An audio file plays to its end, over the next segment; a MIDI file is cut with its
/// last bar. Errors: as above, segmentoutofrange, overlap, those of reading the file.
[[nodiscard]] velmo_result velmo_add_loop_source_segment(velmo_mixer* mixer, const velmo_source_filter* source,
                                                         const char* path, uint16_t start_bar, uint16_t length_in_bars);
/// Replaces the file of a source that exists. Errors: those of `velmo_add_loop_source` and of reading the file.
[[nodiscard]] velmo_result velmo_add_stinger_source(velmo_mixer* mixer, const velmo_source_filter* source,
                                                    const char* path);
/// A stinger source goes with its segment.
[[nodiscard]] velmo_result velmo_remove_segment(velmo_mixer* mixer, const velmo_source_filter* source, uint32_t index);
[[nodiscard]] velmo_result velmo_remove_sources(velmo_mixer* mixer, const velmo_source_filter* filter);
/// Puts a copy of a level or a variation, without its volumes, in the place of another in the same theme.
/// Errors: invalidinput, invalidfortracktype, outofmemory (the destination may be gone then).
[[nodiscard]] velmo_result velmo_copy_sources(velmo_mixer* mixer, const velmo_source_filter* source,
                                              const velmo_source_filter* destination, bool copy_transition_options);
uint32_t velmo_get_source_count(velmo_mixer* mixer, const velmo_source_filter* filter);
[[nodiscard]] velmo_result velmo_get_source_info(velmo_mixer* mixer, const velmo_source_filter* filter, uint32_t index,
                                                 velmo_source_info* info);
/// -80 to 48 dB, for the themes, tracks, levels or variations that the filter ends with. A source plays at their sum.
[[nodiscard]] velmo_result velmo_set_source_volume(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                   double volume);
[[nodiscard]] velmo_result velmo_get_source_volume(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                   double* volume);
/// What sounds or is about to.
uint32_t velmo_get_active_source_count(velmo_mixer* mixer);
/// Errors: notrunning.
[[nodiscard]] velmo_result velmo_get_active_source_info(velmo_mixer* mixer, uint32_t index,
                                                        velmo_active_source_info* info);

// Transition presets: named sets of options. Their names may hold '/', and a null or empty one means "default".

/// `copy_from` may be null or empty: then it has no options. Errors: invalidinput, duplicate, outofmemory.
[[nodiscard]] velmo_result velmo_add_transition_preset(velmo_mixer* mixer, const char* name, const char* copy_from);
/// The action presets that refer to it go as well. Errors: running, invalidinput (the first preset).
[[nodiscard]] velmo_result velmo_remove_transition_preset(velmo_mixer* mixer, const char* name);
uint32_t velmo_get_transition_preset_count(velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_get_transition_preset_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_get_transition_preset_index(velmo_mixer* mixer, const char* name, uint32_t* index);
/// Errors: invalidinput, duplicate.
[[nodiscard]] velmo_result velmo_set_transition_preset_name(velmo_mixer* mixer, const char* name, const char* new_name);

// Transition options. Each belongs to a preset and to the scope that a filter ends with; the open filter is the scope
// of everything. The narrowest scope that has an option decides. `exact` looks at the filter's own scope alone.

[[nodiscard]] velmo_result velmo_get_transition_option_data_type(int32_t option, velmo_variant_type* type);

/// `exclusive` removes the option from the scopes below, and from all further ones that an open filter matches.
/// Errors: invalidinput (also a number that isn't finite), invaliddatatype, outofmemory.
[[nodiscard]] velmo_result velmo_set_transition_option_int32(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                             int32_t option, int32_t value, const char* preset,
                                                             bool exclusive);
[[nodiscard]] velmo_result velmo_set_transition_option_double(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                              int32_t option, double value, const char* preset,
                                                              bool exclusive);
[[nodiscard]] velmo_result velmo_set_transition_option_bool(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                            int32_t option, bool value, const char* preset,
                                                            bool exclusive);
[[nodiscard]] velmo_result velmo_set_transition_option_int32_array(velmo_mixer* mixer,
                                                                   const velmo_source_filter* filter, int32_t option,
                                                                   const int32_t* elements, uint32_t count,
                                                                   const char* preset, bool exclusive);
[[nodiscard]] velmo_result velmo_set_transition_option_double_array(velmo_mixer* mixer,
                                                                    const velmo_source_filter* filter, int32_t option,
                                                                    const double* elements, uint32_t count,
                                                                    const char* preset, bool exclusive);
[[nodiscard]] velmo_result velmo_set_transition_option_bool_array(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                                  int32_t option, const bool* elements, uint32_t count,
                                                                  const char* preset, bool exclusive);

/// The value may be null. `count` holds the room in `elements` and receives the array's size.
/// Errors: invalidinput (another type, or a filter with an open part before a given one), transitionoptionnotset.
[[nodiscard]] velmo_result velmo_get_transition_option_int32(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                             int32_t option, const char* preset, bool exact,
                                                             int32_t* value);
[[nodiscard]] velmo_result velmo_get_transition_option_double(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                              int32_t option, const char* preset, bool exact,
                                                              double* value);
[[nodiscard]] velmo_result velmo_get_transition_option_bool(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                            int32_t option, const char* preset, bool exact,
                                                            bool* value);
[[nodiscard]] velmo_result velmo_get_transition_option_int32_array(velmo_mixer* mixer,
                                                                   const velmo_source_filter* filter, int32_t option,
                                                                   const char* preset, bool exact, int32_t* elements,
                                                                   uint32_t* count);
[[nodiscard]] velmo_result velmo_get_transition_option_double_array(velmo_mixer* mixer,
                                                                    const velmo_source_filter* filter, int32_t option,
                                                                    const char* preset, bool exact, double* elements,
                                                                    uint32_t* count);
[[nodiscard]] velmo_result velmo_get_transition_option_bool_array(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                                  int32_t option, const char* preset, bool exact,
                                                                  bool* elements, uint32_t* count);

/// The options of the filter's scope, of those above it and of those below it.
uint32_t velmo_get_transition_option_count(velmo_mixer* mixer, const velmo_source_filter* filter, const char* preset,
                                           bool exact);
/// One of those, and the scope that it was found in. Outputs may be null.
[[nodiscard]] velmo_result velmo_get_transition_option_info(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                            uint32_t index, const char* preset, bool exact,
                                                            int32_t* option, velmo_variant_type* type, char* theme,
                                                            char* track, int32_t* level, int32_t* variation);
/// From the filter's scope and those below it. Option 0 is all of them.
[[nodiscard]] velmo_result velmo_remove_transition_options(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                           int32_t option, const char* preset, bool exact);

// Events. Each render carries out those that can be; the others wait in the queue.

/// Errors: notrunning, invalidinput (also when the queue can't grow), the "not found" of what the event names,
/// requiredthememismatch (a group of another theme), notalooptrack, notastingertrack, slotempty, notaneffectslot,
/// notasendslot.
[[nodiscard]] velmo_result velmo_queue_event(velmo_mixer* mixer, const velmo_event* event);
/// Errors: notrunning.
[[nodiscard]] velmo_result velmo_clear_events(velmo_mixer* mixer);
uint32_t velmo_get_event_count(velmo_mixer* mixer);
/// Errors: notrunning.
[[nodiscard]] velmo_result velmo_get_event(velmo_mixer* mixer, uint32_t index, velmo_event* event);

// Action presets: named lists of events. One goes when anything that it refers to is removed.

/// Errors: invalidinput, duplicate, outofmemory.
[[nodiscard]] velmo_result velmo_add_action_preset(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_remove_action_preset(velmo_mixer* mixer, const char* name);
uint32_t velmo_get_action_preset_count(velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_get_action_preset_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_get_action_preset_index(velmo_mixer* mixer, const char* name, uint32_t* index);
/// Errors: invalidinput, duplicate.
[[nodiscard]] velmo_result velmo_set_action_preset_name(velmo_mixer* mixer, const char* name, const char* new_name);
/// The theme that must play when the preset is run; null or empty for any. An unknown theme leaves it at any.
[[nodiscard]] velmo_result velmo_set_action_preset_required_initial_theme(velmo_mixer* mixer, const char* name,
                                                                          const char* theme);
[[nodiscard]] velmo_result velmo_get_action_preset_required_initial_theme(velmo_mixer* mixer, const char* name,
                                                                          char* theme);

/// An index beyond the end appends. Errors: outofmemory, and what `velmo_queue_event` says of an event.
[[nodiscard]] velmo_result velmo_insert_event_in_action_preset(velmo_mixer* mixer, const char* name, uint32_t index,
                                                               const velmo_event* event);
[[nodiscard]] velmo_result velmo_add_event_to_action_preset(velmo_mixer* mixer, const char* name,
                                                            const velmo_event* event);
[[nodiscard]] velmo_result velmo_remove_event_from_action_preset(velmo_mixer* mixer, const char* name, uint32_t index);
uint32_t velmo_get_event_count_in_action_preset(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_get_event_in_action_preset(velmo_mixer* mixer, const char* name, uint32_t index,
                                                            velmo_event* event);

/// Errors: notrunning, actionpresetempty, requiredthememismatch, and what `velmo_queue_event` says of an event.
[[nodiscard]] velmo_result velmo_can_run_action_preset(velmo_mixer* mixer, const char* name);
/// Queues its events. Errors: as above, outofmemory.
[[nodiscard]] velmo_result velmo_run_action_preset(velmo_mixer* mixer, const char* name);
/// Starts with its first event and queues the others.
/// Errors: those of starting and of running it, forbidden (the first event isn't for the required theme).
[[nodiscard]] velmo_result velmo_start_with_action_preset(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_start_background_with_action_preset(velmo_mixer* mixer, const char* name,
                                                                     uint32_t output_sample_rate,
                                                                     uint32_t output_frames);

/// Whether the preset names the element, or its bus.
[[nodiscard]] velmo_result velmo_action_preset_references_transition_preset(velmo_mixer* mixer, const char* name,
                                                                            const char* transition_preset,
                                                                            bool* references);
[[nodiscard]] velmo_result velmo_action_preset_references_theme(velmo_mixer* mixer, const char* name, const char* theme,
                                                                bool* references);
[[nodiscard]] velmo_result velmo_action_preset_references_track(velmo_mixer* mixer, const char* name, const char* theme,
                                                                const char* track, bool* references);
[[nodiscard]] velmo_result velmo_action_preset_references_user_bus(velmo_mixer* mixer, const char* name,
                                                                   const char* bus, bool* references);
[[nodiscard]] velmo_result velmo_action_preset_references_bus_slot(velmo_mixer* mixer, const char* name,
                                                                   const char* bus, uint8_t slot, bool* references);
[[nodiscard]] velmo_result velmo_action_preset_references_track_group(velmo_mixer* mixer, const char* name,
                                                                      const char* group, bool* references);
[[nodiscard]] velmo_result velmo_action_preset_references_generator(velmo_mixer* mixer, const char* name,
                                                                    const char* generator, bool* references);
