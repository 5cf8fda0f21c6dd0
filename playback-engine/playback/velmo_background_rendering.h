// Renders the mixer on a separate thread, one block in advance. The program gets the blocks from `velmo_read_samples`.
// Unless a comment says otherwise, the caller of a function must hold the mixer lock.
//
// The function that stops the mixer holds the mixer lock while it waits for the thread to end. To avoid a deadlock, the
// thread only waits for this lock for a short time, and then checks whether it has to end.
//
// Finished blocks are protected by a separate mutex. The mixer lock can't be used for this: it is recursive, so a
// thread that waits for a condition might not release it completely.
#pragma once

#include "velmo.h"

struct velmo_background_rendering_state;

/// Creates the state, which is used until the mixer is destroyed. To start the thread, call
/// velmo_background_rendering_state_initialize.
/// Errors: velmo_error_outofmemory, velmo_error_threading.
[[nodiscard]] velmo_result velmo_background_rendering_state_create(velmo_mixer* mixer,
                                                                   velmo_background_rendering_state** state);
/// Frees the state. Only call this after the thread has ended. `state` may be null.
void velmo_background_rendering_state_free(velmo_background_rendering_state* state);

/// Starts the thread. The mixer must be running.
/// Errors: velmo_error_invalidinput, velmo_error_forbidden, velmo_error_outofmemory, velmo_error_threading.
[[nodiscard]] velmo_result velmo_background_rendering_state_initialize(velmo_background_rendering_state* state,
                                                                       uint32_t output_frames,
                                                                       uint32_t output_sample_rate);
/// Ends the thread if it is running. Readers that are waiting for a block return with an error.
void velmo_background_rendering_state_destroy(velmo_background_rendering_state* state);
bool velmo_background_rendering_state_is_running(const velmo_background_rendering_state* state);

/// Implements `velmo_read_samples`. The caller must not hold the mixer lock.
[[nodiscard]] velmo_result velmo_background_rendering_state_read(velmo_background_rendering_state* state,
                                                                 float* samples);

/// Starts the thread for a mixer that has just been started. If the thread can't be started, stops the mixer again.
[[nodiscard]] velmo_result velmo_mixer_start_background_thread(velmo_mixer* mixer, uint32_t output_sample_rate,
                                                               uint32_t output_frames);
[[nodiscard]] velmo_result velmo_mixer_start_background(velmo_mixer* mixer, const velmo_event* initial_event,
                                                        uint32_t output_sample_rate, uint32_t output_frames);
[[nodiscard]] velmo_result velmo_mixer_start_background_with_action_preset(velmo_mixer* mixer, const char* name,
                                                                           uint32_t output_sample_rate,
                                                                           uint32_t output_frames);
