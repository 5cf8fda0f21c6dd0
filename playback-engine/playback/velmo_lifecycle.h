// The mixer's life: it makes and ends what all folders below bring, and puts them into their order. velmo.h lists the
// errors.
#pragma once

#include "velmo.h"

#include <cstdint>

// No lock is held, and no other thread uses the mixer.

/// Fills a record of uninitialised memory, which owns nothing after a failure. It leaves `pool` unused.
[[nodiscard]] velmo_result velmo_mixer_initialize(velmo_mixer* mixer, int32_t abi_version,
                                                  const velmo_data_reader_functions* reader, const char* base_path,
                                                  uint32_t sample_rate, uint8_t channels, uint16_t frames_per_buffer,
                                                  const velmo_memory_functions* memory);
/// Releases what the record owns; the record itself stays the caller's.
void velmo_mixer_destroy(velmo_mixer* mixer);

/// Empties the stopped mixer, whose lock is held, of all that a project holds. The defaults are the transition preset
/// "default" and the bus "main". Errors: outofmemory.
[[nodiscard]] velmo_result velmo_mixer_clear(velmo_mixer* mixer, bool restore_defaults);

// The caller holds the mixer lock.

[[nodiscard]] velmo_result velmo_mixer_start(velmo_mixer* mixer, const velmo_event* initial_event);
[[nodiscard]] velmo_result velmo_mixer_stop(velmo_mixer* mixer);

/// Audio thread: no locks, no allocation, no files.
[[nodiscard]] velmo_result velmo_mixer_set_current_frames_per_buffer(velmo_mixer* mixer, uint16_t frames,
                                                                     bool check_background);
