// What a slot does to its bus's signal in a render. Audio thread, under the mixer lock: no allocation, no files.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

struct velmo_buffer;

/// Runs the slot's effect in place or delivers its send, and moves its ramps on by one block.
/// Errors: unknown (no pool buffer is free).
[[nodiscard]] velmo_result velmo_mixer_run_slot(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);

/// Adds a pool buffer to an element of a bus's table, which takes it over or releases it.
void velmo_mixer_deliver_buffer(velmo_buffer* buffer, velmo_buffer** element);
