// Sends the events of a MIDI track to an SFZ player. If a file is played from the middle, first sends the controller
// values and pitch bends from the skipped part. If a file is stopped in the middle, ends its notes and resets its
// controllers.
//
// Called on the audio thread while the mixer lock is held. Doesn't access files, and allocates memory only if there are
// extremely many events.
#pragma once

#include "midi/velmo_midi_file.h"

#include <cstdint>
#include <span>

struct velmo_sfz_player;

struct velmo_midi_output
{
    velmo_sfz_player* player;
    uint16_t port;
    uint8_t channel; ///< From 1 to 16. If this is 0, each event keeps its own channel.
};

/// If `frame_offset` lies after the end of the block, the event is sent for the last frame of the block.
void velmo_midi_output_send(const velmo_midi_output& output, uint32_t frame_offset, const velmo_midi_event& event);

/// Call this before you play a file from the middle. Sends the last values of the controllers and pitch bends in the
/// `skipped` events, unless these are the default values.
void velmo_midi_output_send_initial_events(const velmo_midi_output& output, uint32_t frame_offset,
                                           std::span<const velmo_midi_event> skipped);

/// Call this when you stop a file in the middle. Ends the notes that are still on after the `played` events. Resets the
/// controllers and pitch bends that these events have changed.
void velmo_midi_output_send_final_events(const velmo_midi_output& output, uint32_t frame_offset,
                                         std::span<const velmo_midi_event> played);
