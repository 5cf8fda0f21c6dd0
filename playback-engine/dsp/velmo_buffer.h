// A block of interleaved samples. The buffer knows when all of them are zero, so that silent buffers can be skipped.
//
// The memory is allocated once for the longest block. After that, the length of the block can change at any time. If a
// function uses two buffers, both must have the same length and the same number of channels.
#pragma once

#include "runtime/velmo_vector.h"
#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_tweener;

/// Set while the buffer is in use. Buffers without this flag are free, and can be taken from the mixer's pool.
constexpr uint8_t velmo_buffer_flag_in_use = 1;
constexpr uint8_t velmo_buffer_flag_silent = 2; ///< All samples of the current block are zero.

struct velmo_buffer
{
    velmo_vector<float> samples; ///< Its size is the current number of frames times the number of channels.
    uint8_t channels;
    uint8_t flags;
};

/// `frames` is the maximum length of a block. At first, the block has this length. Errors: velmo_error_outofmemory.
[[nodiscard]] velmo_result velmo_buffer_initialize(velmo_buffer* buffer, const velmo_memory_functions* memory,
                                                   uint32_t frames, uint8_t channels);
void velmo_buffer_destroy(velmo_buffer* buffer);

// All functions below can be called on the audio thread. They don't lock, allocate or access files.

/// Changes the length of the block. It can't exceed the maximum length. After a change, the buffer doesn't count as
/// silent any more.
void velmo_buffer_set_frames(velmo_buffer* buffer, uint32_t frames);

inline bool velmo_buffer_is_silent(const velmo_buffer* buffer)
{
    return (buffer->flags & velmo_buffer_flag_silent) != 0;
}

/// Returns the samples for writing. After this, the buffer doesn't count as silent any more.
float* velmo_buffer_get(velmo_buffer* buffer);

void velmo_buffer_silence(velmo_buffer* buffer);
void velmo_buffer_copy(velmo_buffer* destination, const velmo_buffer* source);
void velmo_buffer_mix(velmo_buffer* destination, const velmo_buffer* source);
void velmo_buffer_set_volume(velmo_buffer* buffer, double decibels);

/// Changes the volume gradually: every `step_frames` frames, reads the new volume in decibels from the tweener. Also
/// advances the tweener by the length of the block.
void velmo_buffer_set_volume_with_tweener(velmo_buffer* buffer, velmo_tweener* tweener, uint16_t step_frames);
