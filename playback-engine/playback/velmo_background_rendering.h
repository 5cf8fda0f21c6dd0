// Rendering on a thread of the engine's own, one block ahead of whoever reads.
//
// Blocks are handed over under the state's own mutex, since a wait on the recursive mixer lock would free only one of
// its levels. The thread takes the mixer lock in short timed waits and gives up once it is told to stop, so a stop
// keeps its locks while it joins. Unless a function says otherwise, the caller holds the mixer lock.
#pragma once

#include "velmo.h"

struct velmo_background_rendering_state;

/// The part that lives as long as the mixer. Errors: outofmemory, threading.
[[nodiscard]] velmo_result velmo_background_rendering_state_create(velmo_mixer* mixer,
                                                                   velmo_background_rendering_state** state);
/// Its thread has ended. Null is harmless.
void velmo_background_rendering_state_free(velmo_background_rendering_state* state);

/// Starts the thread for the running mixer. Errors: invalidinput, forbidden, outofmemory, threading.
[[nodiscard]] velmo_result velmo_background_rendering_state_initialize(velmo_background_rendering_state* state,
                                                                       uint32_t output_frames,
                                                                       uint32_t output_sample_rate);
/// Ends the thread, if there is one, and sends waiting readers away.
void velmo_background_rendering_state_destroy(velmo_background_rendering_state* state);
bool velmo_background_rendering_state_is_running(const velmo_background_rendering_state* state);

/// `velmo_read_samples`: the caller holds no lock.
[[nodiscard]] velmo_result velmo_background_rendering_state_read(velmo_background_rendering_state* state,
                                                                 float* samples);

/// Moves a mixer that has just been started to the background, or stops it again.
[[nodiscard]] velmo_result velmo_mixer_continue_in_background(velmo_mixer* mixer, uint32_t output_sample_rate,
                                                              uint32_t output_frames);
[[nodiscard]] velmo_result velmo_mixer_start_background(velmo_mixer* mixer, const velmo_event* initial_event,
                                                        uint32_t output_sample_rate, uint32_t output_frames);
[[nodiscard]] velmo_result velmo_mixer_start_background_with_action_preset(velmo_mixer* mixer, const char* name,
                                                                           uint32_t output_sample_rate,
                                                                           uint32_t output_frames);
