// A block of interleaved samples that knows when it is silent.
//
// The storage is sized once for the longest block; every operation covers the current frames only. Buffers that meet
// in one operation have the same frames and channels.
#pragma once

#include "runtime/velmo_vector.h"
#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_tweener;

constexpr uint8_t velmo_buffer_flag_in_use = 1; ///< Kept by the mixer's buffer pool.
constexpr uint8_t velmo_buffer_flag_silent = 2; ///< The current frames are all zero.

struct velmo_buffer
{
    velmo_vector<float> samples; ///< Its size is the current frames times the channels.
    uint8_t channels;
    uint8_t flags;
};

/// Room for `frames` frames; all of them are current. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_buffer_initialize(velmo_buffer* buffer, const velmo_memory_functions* memory,
                                                   uint32_t frames, uint8_t channels);
void velmo_buffer_destroy(velmo_buffer* buffer);

// Audio thread, all that follow: no locks, no allocation, no files.

/// Sets the current frames, at most those of the initialisation. A change clears the silent flag.
void velmo_buffer_set_frames(velmo_buffer* buffer, uint32_t frames);

inline bool velmo_buffer_is_silent(const velmo_buffer* buffer)
{
    return (buffer->flags & velmo_buffer_flag_silent) != 0;
}

/// The samples, for writing: the buffer no longer counts as silent.
float* velmo_buffer_get(velmo_buffer* buffer);

void velmo_buffer_silence(velmo_buffer* buffer);
void velmo_buffer_copy(velmo_buffer* destination, const velmo_buffer* source);
void velmo_buffer_mix(velmo_buffer* destination, const velmo_buffer* source);
void velmo_buffer_set_volume(velmo_buffer* buffer, double decibels);

/// Follows a ramp of decibels in steps of `step_frames`, and advances it by the current frames.
void velmo_buffer_set_volume_with_tweener(velmo_buffer* buffer, velmo_tweener* tweener, uint16_t step_frames);
