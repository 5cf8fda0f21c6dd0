// The functions with which the mixer controls the streaming of audio files. They are called when the mixer is created,
// started or destroyed, and after each rendered block.
#pragma once

#include "velmo_tables.h"

/// Prepares everything that the mixer needs to read audio files. `reader` contains the functions that read files. If it
/// is null, the mixer reads local files. If a file has a relative path, the mixer looks for it in the folder
/// `base_path`. Before the call, all members of the mixer except `allocator` must be 0. Errors: invalidinput (a
/// function in `reader` is missing), outofmemory, threading (a lock can't be created).
[[nodiscard]] velmo_result
velmo_mixer_initialize_streaming(velmo_mixer* mixer, const velmo_data_reader_functions* reader, const char* base_path);

/// Before you call this, destroy the preloader pool and the generators, because they use audio files. Destroy the
/// mixer's memory `pool` afterwards. You can call this even if velmo_mixer_initialize_streaming has failed or was never
/// called.
void velmo_mixer_destroy_streaming(velmo_mixer* mixer);

/// Called when the mixer starts. Empties the caches, and gives the byte cache its default size if it isn't configured
/// yet. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_mixer_start_streaming(velmo_mixer* mixer);

/// Called on the audio thread after every rendered block. Tells the preloader pool how much time has passed, and wakes
/// a worker thread if voices have requested more pages of their files. Doesn't lock, allocate or access files.
void velmo_mixer_finish_streaming_block(velmo_mixer* mixer);
