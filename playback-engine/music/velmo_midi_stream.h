// A MIDI stream plays a MIDI track: it sends the events of the track's MIDI files to an SFZ player, at the tempo of the
// theme.
//
// These functions are called on the audio thread with the mixer lock held. They don't access files, and allocate memory
// only if there are extremely many events.
#pragma once

#include "music/velmo_agility.h"
#include "music/velmo_level.h"

#include <cstdint>

enum class velmo_midi_stream_state : uint8_t
{
    idle,
    start_pending,
    playing,
    switching, ///< `current` waits for the switch point, and `outgoing` still sounds.
    stopping
};

/// A source that is being played, and the position in it.
struct velmo_midi_playback
{
    velmo_place source;
    velmo_turn_progression progression;
    uint32_t position;                  ///< The frame of the theme at which the current block begins.
    const velmo_audio_segment* segment; ///< Null if no segment has events left to send.
    uint32_t next_event;
    uint64_t played_frames; ///< Used only for stingers: how long the stinger has been playing.
};

/// A value-initialised stream is idle.
struct velmo_midi_stream
{
    velmo_midi_stream_state state;
    uint32_t switch_offset; ///< The frame of the switch point, counted from the beginning of the block.
    velmo_midi_playback current;
    velmo_midi_playback outgoing;
};

// These two functions return the number of frames until the switch point, which is the frame at which the change
// happens.

/// Ends the current source and starts `source` at the next frame at which `source` may begin (see velmo_agility.h).
/// `source` must have at least one segment, which is a MIDI file.
uint32_t velmo_midi_stream_prepare(velmo_midi_stream* stream, const velmo_place& source, uint32_t position,
                                   const velmo_transition& transition, velmo_turn_progression progression);
uint32_t velmo_midi_stream_silence(velmo_midi_stream* stream, uint32_t position, const velmo_transition& transition);

/// Sends the events of one block. If the track has no generator, or the generator is detached from the mixer, the
/// stream pauses.
void velmo_midi_stream_process(velmo_midi_stream* stream);
