// The player of a MIDI track: it sends the events of its source's files to the track's generator, at the theme's tempo.
// Audio thread, under the mixer lock: no allocation, no files.
#pragma once

#include "music/velmo_agility.h"
#include "music/velmo_level.h"

#include <cstdint>

enum class velmo_midi_stream_state : uint8_t
{
    idle,
    start_pending,
    playing,
    switching, ///< `current` waits while `outgoing` still sounds.
    stopping
};

/// A source as it is being played.
struct velmo_midi_description
{
    velmo_place source;
    velmo_turn_progression progression;
    uint32_t position;                  ///< The theme's frame at the beginning of the block.
    const velmo_audio_segment* segment; ///< Null while none has events left to send.
    uint32_t next_event;
    uint64_t played_frames; ///< Of a stinger.
};

/// Idle when it is value-initialised.
struct velmo_midi_stream
{
    velmo_midi_stream_state state;
    uint32_t switch_offset; ///< From the beginning of the block.
    velmo_midi_description current;
    velmo_midi_description outgoing;
};

// These two return the frames until the switch point.

/// Lets a source that has segments take over at its next switch point.
uint32_t velmo_midi_stream_prepare(velmo_midi_stream* stream, const velmo_place& source, uint32_t position,
                                   const velmo_transition& transition, velmo_turn_progression progression);
uint32_t velmo_midi_stream_silence(velmo_midi_stream* stream, uint32_t position, const velmo_transition& transition);

/// Sends the events of one block. Without a generator that is rendered, the stream stands still.
void velmo_midi_stream_process(velmo_midi_stream* stream);
