// What the mixer's lifecycle and render loop need of the music. The caller holds the mixer lock.
#pragma once

#include "velmo.h"

struct velmo_bus;

/// Sets up the empty lists. Nothing is allocated.
void velmo_mixer_initialize_music(velmo_mixer* mixer);
/// Removes all themes, groups, presets, options and MIDI files, and frees the lists' storage.
void velmo_mixer_clear_music(velmo_mixer* mixer);

/// Whether no track plays and no change is under way.
bool velmo_mixer_is_music_at_rest(velmo_mixer* mixer);
/// Makes the themes fit to be played after they may have been edited. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_mixer_prepare_themes(velmo_mixer* mixer);

/// For a start: rewinds the themes, and checks what only a start can.
/// Errors: nothemes, actionpresetneedsexplicittheme, trackgroupempty, outofmemory.
[[nodiscard]] velmo_result velmo_mixer_rewind_music(velmo_mixer* mixer);
/// Makes the mixer run, with the event carried out. Without audio tracks it reads nothing.
/// Errors: those of queueing the event, outofmemory.
[[nodiscard]] velmo_result velmo_mixer_start_music(velmo_mixer* mixer, const velmo_event* initial_event);
/// Makes the mixer stop.
void velmo_mixer_stop_music(velmo_mixer* mixer);

// The steps of a render, in their order. Audio thread.

/// Carries out the queued events, and sends the block's MIDI to the generators.
void velmo_mixer_begin_music_block(velmo_mixer* mixer);
/// For a track's bus. Errors: unknown (no pool buffer is free), and why a file can't be read.
[[nodiscard]] velmo_result velmo_mixer_add_track_signal(velmo_mixer* mixer, velmo_bus* bus);
/// Tells the effects of a change of theme that falls into this block.
void velmo_mixer_complete_theme_change(velmo_mixer* mixer);
void velmo_mixer_finish_music_block(velmo_mixer* mixer);
