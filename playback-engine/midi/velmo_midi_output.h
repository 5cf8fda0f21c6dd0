// Where a MIDI track's events go, and what it sends when it enters or leaves a file in the middle.
// Audio thread, under the mixer lock: no allocation, no files.
#pragma once

#include "midi/velmo_midi_file.h"

#include <cstdint>
#include <span>

struct velmo_sfz_player;

struct velmo_midi_output
{
    velmo_sfz_player* player;
    uint16_t port;
    uint8_t channel; ///< 1 to 16; 0 leaves each event on its own.
};

/// What is due with the next block's first frame comes at this block's last.
void velmo_midi_output_send(const velmo_midi_output& output, uint32_t frame_offset, const velmo_midi_event& event);

/// Sends the controllers and bends that the `skipped` events would have left, as far as they aren't the defaults.
void velmo_midi_output_send_initial_events(const velmo_midi_output& output, uint32_t frame_offset,
                                           std::span<const velmo_midi_event> skipped);

/// Ends the notes that the `played` events have left sounding, and returns their controllers and bends to the defaults.
void velmo_midi_output_send_final_events(const velmo_midi_output& output, uint32_t frame_offset,
                                         std::span<const velmo_midi_event> played);
