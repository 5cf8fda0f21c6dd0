// Processes the slots of a bus during a render. Called on the audio thread while the mixer lock is held. Doesn't
// allocate memory or access files.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

struct velmo_buffer;

/// If the slot contains an effect, processes the signal of the bus. If it contains a send, adds the signal to the
/// target. Also advances the ramps of the slot by one block.
/// Errors: velmo_error_unknown (the buffer pool has no free buffer).
[[nodiscard]] velmo_result velmo_mixer_run_slot(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);

/// Adds the audio in `buffer` to `*element`, which is one of the `input_buffers` of a bus, and returns `buffer` to the
/// pool. If `*element` is null, stores `buffer` there instead.
void velmo_mixer_deliver_buffer(velmo_buffer* buffer, velmo_buffer** element);
