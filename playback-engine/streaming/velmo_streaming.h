// What the mixer's lifecycle and render loop need of the streaming layer.
#pragma once

#include "velmo_tables.h"

/// Sets up the zeroed mixer's reader (null: local files), base path, built-in decoders, file table and store; needs
/// `allocator` and leaves `pool` unused. Errors: invalidinput (an incomplete reader), outofmemory, threading.
[[nodiscard]] velmo_result
velmo_mixer_initialize_streaming(velmo_mixer* mixer, const velmo_data_reader_functions* reader, const char* base_path);

/// After the preloader pool and the generators have gone, before `pool` goes. Harmless after a failed or omitted
/// initialisation.
void velmo_mixer_destroy_streaming(velmo_mixer* mixer);

/// For a start: makes sure of a byte cache and empties both caches. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_mixer_start_streaming(velmo_mixer* mixer);

/// Audio thread: no locks, no allocation, no files. After every rendered block.
void velmo_mixer_finish_streaming_block(velmo_mixer* mixer);
