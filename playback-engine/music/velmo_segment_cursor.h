// The place at which a segment's audio file is being read. It counts the mixer's frames, whatever the file's rate.
// Audio thread, under the mixer lock; it waits and allocates no more than its stream does.
#pragma once

#include "streaming/velmo_audio_stream.h"
#include "velmo_result.h"

#include <cstdint>

/// Closed when it is value-initialised.
struct velmo_segment_cursor
{
    velmo_audio_stream stream;
    uint64_t next_frame = 0;
};

/// Where the frames of a cursor go.
struct velmo_segment_mix
{
    float* output;  ///< They are added to it.
    float* scratch; ///< As long as `output`.
    uint32_t frames;
    float gain;
    bool is_incomplete; ///< Set when some weren't there in time, and so were silence.
};

inline bool velmo_segment_cursor_is_open(const velmo_segment_cursor* cursor)
{
    return cursor->stream.file != nullptr;
}

void velmo_segment_cursor_open(velmo_segment_cursor* cursor, velmo_audio_file* file, uint64_t frame);

// Harmless for a closed cursor, all that follow.

void velmo_segment_cursor_close(velmo_segment_cursor* cursor);
uint64_t velmo_segment_cursor_get_remaining_frames(const velmo_segment_cursor* cursor);
/// Asks for the frames that lie `ahead` of it. A cursor that waits to be read calls it in every block.
void velmo_segment_cursor_prepare(velmo_segment_cursor* cursor, uint32_t ahead);
/// Moves on by the frames of the mix, and closes at the file's end. Errors: why the file can't be read.
[[nodiscard]] velmo_result velmo_segment_cursor_mix(velmo_segment_cursor* cursor, velmo_segment_mix* mix);
