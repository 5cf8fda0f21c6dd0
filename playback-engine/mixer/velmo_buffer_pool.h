// The buffers that a render borrows. The pool is sized in advance for the bus layout, so that rendering never
// allocates, and every buffer returns to it when the render ends. The caller holds the mixer lock.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

struct velmo_buffer;

/// Sizes the buses' tables and the pool: one buffer for each bus and each effect input, and two that all audio tracks
/// share. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_mixer_allocate_buffers(velmo_mixer* mixer);
uint32_t velmo_mixer_get_allocated_buffers(const velmo_mixer* mixer);
uint32_t velmo_mixer_get_available_buffers(velmo_mixer* mixer);

/// Takes a buffer, whose samples are whatever its last user left; null when none is free.
/// Audio thread: no locks, no allocation, no files.
[[nodiscard]] velmo_buffer* velmo_mixer_get_buffer(velmo_mixer* mixer);
/// The signal of a bus (0-based) in the current render, for a source to add to: silence if nothing has arrived yet,
/// null when no buffer is free. Audio thread: no locks, no allocation, no files.
[[nodiscard]] velmo_buffer* velmo_mixer_get_bus_buffer(velmo_mixer* mixer, uint32_t bus_index);
/// Audio thread: no locks, no allocation, no files.
void velmo_mixer_release_buffer(velmo_buffer* buffer);
/// Also empties the buses' tables. Audio thread: no locks, no allocation, no files.
void velmo_mixer_release_all_buffers(velmo_mixer* mixer);
