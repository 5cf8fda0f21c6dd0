// One render: queued events are carried out, the tracks and generators fill their buses, the slots run in the order of
// the task graph, and each bus that carries signal goes to the output callback. Denormal numbers are flushed to zero
// meanwhile.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

/// Audio thread: no allocation. Takes the mixer lock itself and holds it throughout.
/// Errors: notrunning, forbidden (a render is in progress), cyclic, unknown (no free buffer), those of reading.
[[nodiscard]] velmo_result velmo_mixer_render_buffer(velmo_mixer* mixer, velmo_output_callback callback,
                                                     void* user_data);

/// Audio thread: no allocation. Renders a detached generator; the caller holds the mixer lock.
[[nodiscard]] velmo_result velmo_mixer_generator_render_buffer(velmo_mixer* mixer, const char* name, float* samples,
                                                               uint16_t* sample_count);

/// Stops the mixer if `result`, a render's, calls for it. Takes the mixer lock itself.
void velmo_mixer_stop_after_failed_render(velmo_mixer* mixer, velmo_result result);
