// A cursor reads the audio file of a segment, and remembers the position in this file. Positions are frames at the
// sample rate of the mixer, even if the file has another sample rate.
//
// These functions are called on the audio thread with the mixer lock held. Only the audio stream may wait or allocate
// memory: see velmo_audio_stream.h.
#pragma once

#include "streaming/velmo_audio_stream.h"
#include "velmo_result.h"

#include <cstdint>

/// An audio file, and the frame that is read next. A closed cursor has no file. Value-initialise new cursors, so that
/// they are closed.
struct velmo_segment_cursor
{
    velmo_audio_stream stream;
    uint64_t next_frame = 0;
};

/// Tells velmo_segment_cursor_mix where to add the frames of the file.
struct velmo_segment_mix
{
    float* output;  ///< The frames are added to the samples that are already here.
    float* scratch; ///< Temporary memory. Must be as long as `output`.
    uint32_t frames;
    float gain;
    bool is_incomplete; ///< Set to true if some frames weren't loaded in time. Silence takes their place.
};

inline bool velmo_segment_cursor_is_open(const velmo_segment_cursor* cursor)
{
    return cursor->stream.file != nullptr;
}

void velmo_segment_cursor_open(velmo_segment_cursor* cursor, velmo_audio_file* file, uint64_t frame);

// The following functions can also be called for a closed cursor.

void velmo_segment_cursor_close(velmo_segment_cursor* cursor);
uint64_t velmo_segment_cursor_get_remaining_frames(const velmo_segment_cursor* cursor);
/// Requests the part of the file that begins `ahead` frames after the current position. Until you read from the cursor,
/// call this in every block, because requests expire.
void velmo_segment_cursor_prepare(velmo_segment_cursor* cursor, uint32_t ahead);
/// Adds the next frames of the file to `mix->output`, and moves the position forwards. Closes the cursor at the end of
/// the file. Returns an error if the file can't be read.
[[nodiscard]] velmo_result velmo_segment_cursor_mix(velmo_segment_cursor* cursor, velmo_segment_mix* mix);
