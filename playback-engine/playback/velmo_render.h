// Renders one block of audio. First, the waiting events are handled, and the tracks and generators add their audio to
// their buses. Then the effects and sends in the slots of the buses are processed. Each bus that isn't silent is passed
// to the output callback.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

/// Takes the mixer lock and holds it during the whole render. Called on the audio thread. Doesn't allocate memory.
/// Errors: velmo_error_notrunning, velmo_error_forbidden (a render is in progress), velmo_error_cyclic (buses send
/// audio to each other in a circle), velmo_error_unknown (no free buffer), and the errors of reading a file.
[[nodiscard]] velmo_result velmo_mixer_render_buffer(velmo_mixer* mixer, velmo_output_callback callback,
                                                     void* user_data);

/// Renders one block of a generator that is detached from the mixer. velmo_mixer_render_buffer() skips such generators.
/// The caller must hold the mixer lock. Called on the audio thread. Doesn't allocate memory.
[[nodiscard]] velmo_result velmo_mixer_generator_render_buffer(velmo_mixer* mixer, const char* name, float* samples,
                                                               uint16_t* sample_count);

/// Call this with the result of each render. Stops the mixer if the render has failed. The caller doesn't need the
/// mixer lock.
void velmo_mixer_stop_after_failed_render(velmo_mixer* mixer, velmo_result result);
