// Carries out queued events at their frames. Audio thread.
#pragma once

#include <cstdint>
#include <span>

struct velmo_midi_message;
struct velmo_sfz_controllers;
struct velmo_sfz_event;
struct velmo_sfz_note_on;
struct velmo_sfz_patch;
struct velmo_sfz_player;
struct velmo_sfz_receiver;

/// Room for the controllers of four ports, each with its sixteen channels and their sum. Patches on further inputs
/// hear their controllers all the same; they only don't learn what was sent before they came.
inline constexpr uint32_t velmo_sfz_remembered_inputs = 4 * 17;

/// Renders the event's receivers up to its frame, then lets it take effect.
void velmo_sfz_player_dispatch(velmo_sfz_player* player, const velmo_sfz_event& event);

/// Lets the legato lines go on to the note, and then the active patches play it.
void velmo_sfz_player_dispatch_note_on(std::span<const velmo_sfz_receiver> receivers, velmo_sfz_note_on event);

/// For an event that a stop throws away: keeps what it says if that outlives a stop.
void velmo_sfz_player_salvage(velmo_sfz_player* player, const velmo_sfz_event& event);

/// Turns the patch to an input. What it held of the channels that it leaves ends when it next advances. Any thread.
void velmo_sfz_patch_set_input(velmo_sfz_patch* patch, uint16_t port, uint8_t channel);

/// What a patch that is turned to the input now will take over: the events that still wait will have played by then.
/// `channel` 0 is every channel.
velmo_sfz_controllers velmo_sfz_player_foresee_controllers(velmo_sfz_player* player, uint16_t port, uint8_t channel);

/// Lets the patch act on settings that were changed since the last buffer, and renders it up to `time`.
void velmo_sfz_patch_advance(velmo_sfz_patch* patch, int64_t time);
