// The pool of audio buffers that the mixer uses while it renders. The number of buffers is calculated in advance from
// the buses, so rendering never allocates memory. When a render ends, all buffers return to the pool. The caller of
// these functions holds the mixer lock.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

struct velmo_buffer;

/// Prepares the buses and the pool for rendering. The pool gets one buffer for each bus and for each effect input, and
/// two buffers that all audio tracks share. Errors: velmo_error_outofmemory.
[[nodiscard]] velmo_result velmo_mixer_allocate_buffers(velmo_mixer* mixer);
uint32_t velmo_mixer_get_allocated_buffers(const velmo_mixer* mixer);
uint32_t velmo_mixer_get_available_buffers(velmo_mixer* mixer);

/// Takes a buffer from the pool. The buffer still contains old samples. Returns null if no buffer is free.
/// Called on the audio thread. Doesn't lock, allocate or access files.
[[nodiscard]] velmo_buffer* velmo_mixer_get_buffer(velmo_mixer* mixer);
/// Returns the audio that the bus has received in the current render, so that more audio can be added. If the bus
/// hasn't received any audio yet, the buffer is silent. Returns null if no buffer is free.
/// Called on the audio thread. Doesn't lock, allocate or access files.
[[nodiscard]] velmo_buffer* velmo_mixer_get_bus_buffer(velmo_mixer* mixer, uint32_t bus_index);
/// Called on the audio thread. Doesn't lock, allocate or access files.
void velmo_mixer_release_buffer(velmo_buffer* buffer);
/// Returns all buffers to the pool, and removes them from the `input_buffers` of all buses. Called on the audio thread.
/// Doesn't lock, allocate or access files.
void velmo_mixer_release_all_buffers(velmo_mixer* mixer);
