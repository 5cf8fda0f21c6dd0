// The functions with which the mixer starts, renders and stops the adaptive music. The caller must hold the mixer lock.
#pragma once

#include "velmo.h"

struct velmo_bus;

/// Initialises the mixer's lists of themes, presets and events. Doesn't allocate memory.
void velmo_mixer_initialize_music(velmo_mixer* mixer);
/// Removes all themes, track groups, presets, transition options and MIDI files, and frees the memory of the lists.
void velmo_mixer_clear_music(velmo_mixer* mixer);

/// Returns true if no track is playing, no event is waiting and the theme isn't changing.
bool velmo_mixer_is_music_idle(velmo_mixer* mixer);
/// Call this before the themes are played, because they may have been edited. Calculates their lengths, and resets the
/// order of their variations. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_mixer_prepare_themes(velmo_mixer* mixer);

/// Call this before the mixer starts. Moves all themes to their beginning, and checks whether the action presets and
/// the track groups are complete. Errors: nothemes, actionpresetneedsexplicittheme, trackgroupempty, outofmemory.
[[nodiscard]] velmo_result velmo_mixer_rewind_music(velmo_mixer* mixer);
/// Starts the mixer with this event. Reads files only if there are audio tracks. Errors: those of
/// velmo_mixer_queue_event, outofmemory.
[[nodiscard]] velmo_result velmo_mixer_start_music(velmo_mixer* mixer, const velmo_event* initial_event);
/// Stops all tracks, removes the events from the queue, and marks the mixer as stopped.
void velmo_mixer_stop_music(velmo_mixer* mixer);

// To render a block, the mixer calls these functions in this order on the audio thread.

/// Carries out the queued events, and sends the MIDI events of the block to the SFZ players.
void velmo_mixer_begin_music_block(velmo_mixer* mixer);
/// Renders the track that belongs to the bus, and adds its audio to the bus. Errors: unknown (the mixer's pool has no
/// free buffer), and the errors of reading a file.
[[nodiscard]] velmo_result velmo_mixer_add_track_signal(velmo_mixer* mixer, velmo_bus* bus);
/// If the theme changes in this block, tells the effects the new tempo and time signature.
void velmo_mixer_complete_theme_change(velmo_mixer* mixer);
void velmo_mixer_finish_music_block(velmo_mixer* mixer);
