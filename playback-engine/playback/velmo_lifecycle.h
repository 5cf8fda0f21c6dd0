// Creates, starts, stops and destroys the mixer. velmo.h lists the errors that these functions return.
#pragma once

#include "velmo.h"

#include <cstdint>

// Call these two functions without a lock, while no other thread uses the mixer.

/// Initialises the memory at `mixer`. After a failure, nothing has to be destroyed. Doesn't use the memory pool of the
/// mixer, so the pool can still be resized.
[[nodiscard]] velmo_result velmo_mixer_initialize(velmo_mixer* mixer, int32_t abi_version,
                                                  const velmo_data_reader_functions* reader, const char* base_path,
                                                  uint32_t sample_rate, uint8_t channels, uint16_t frames_per_buffer,
                                                  const velmo_memory_functions* memory);
/// Frees everything that the mixer owns, but not the memory at `mixer` itself.
void velmo_mixer_destroy(velmo_mixer* mixer);

/// Removes everything that belongs to a project. If `restore_defaults` is true, also creates the transition preset
/// "default" and the bus "main" again. The mixer must be stopped, and the caller must hold the mixer lock.
/// Errors: velmo_error_outofmemory.
[[nodiscard]] velmo_result velmo_mixer_clear(velmo_mixer* mixer, bool restore_defaults);

// The caller of these three functions must hold the mixer lock.

[[nodiscard]] velmo_result velmo_mixer_start(velmo_mixer* mixer, const velmo_event* initial_event);
[[nodiscard]] velmo_result velmo_mixer_stop(velmo_mixer* mixer);

/// If `check_background` is true, this fails while the mixer renders in the background.
/// Called on the audio thread. Doesn't allocate or access files.
[[nodiscard]] velmo_result velmo_mixer_set_current_frames_per_buffer(velmo_mixer* mixer, uint16_t frames,
                                                                     bool check_background);
