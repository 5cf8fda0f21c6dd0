// The mixer's list of audio files. Each path is in the list only once. Patches and music tracks hold references to the
// files that they need. Until a file is removed, the addresses of its `velmo_audio_file` and of its path stay the same.
// But its index can change if other files are removed.
//
// The caller of these functions must hold the mixer lock.
#pragma once

#include "velmo_result.h"

#include <cstdint>

struct velmo_audio_file;
struct velmo_mixer;

/// Returns the index of the file plus 1, or 0 if the file isn't in the list.
uint32_t velmo_mixer_find_audio_file(velmo_mixer* mixer, const char* path);
/// Adds a reference to the file, and returns the index of the file plus 1. If the file isn't in the list yet, adds it
/// without opening it. Returns 0 if this fails. `error` and `added` may be null.
[[nodiscard]] uint32_t velmo_mixer_find_or_add_audio_file(velmo_mixer* mixer, const char* path, velmo_result* error,
                                                          bool* added);

// For the functions below, the index of the first file is 0. So subtract 1 from the results of the functions above.

void velmo_mixer_release_audio_file_reference(velmo_mixer* mixer, uint32_t index);

uint32_t velmo_mixer_get_audio_file_count(const velmo_mixer* mixer);
/// These two functions return null if there is no file with this index.
velmo_audio_file* velmo_mixer_get_audio_file(const velmo_mixer* mixer, uint32_t index);
const char* velmo_mixer_get_audio_file_name(const velmo_mixer* mixer, uint32_t index);

/// Removes all files that have no references, except for files that a voice is playing or a worker thread is reading.
velmo_result velmo_mixer_remove_unreferenced_audio_files(velmo_mixer* mixer);
/// Like velmo_mixer_remove_unreferenced_audio_files, but removes at most `max_count` files. So the audio thread doesn't
/// have to wait long for the mixer lock.
velmo_result velmo_mixer_remove_some_unreferenced_audio_files(velmo_mixer* mixer, uint32_t max_count);
/// Returns true if the list contains files without references. If this is still true after you have removed such files,
/// try again later. Some of the files may still be playing, or there were more than `max_count` files.
bool velmo_mixer_has_unreferenced_audio_files(const velmo_mixer* mixer);

/// Use this to undo the addition of a file. Removes `file` if it is the last file in the list, otherwise does nothing.
/// The file must not have any references.
void velmo_mixer_remove_audio_file_from_table(velmo_mixer* mixer, velmo_audio_file* file);
/// Removes all files from the list, and empties the caches. The files must not have any references. If a worker thread
/// is still reading a file, this function doesn't wait for the thread. The memory of this file is freed later, when
/// files are removed the next time.
void velmo_mixer_remove_all_audio_files(velmo_mixer* mixer);
/// Returns true if there are files in the list, or if a worker thread is still reading a file that was removed.
bool velmo_mixer_has_audio_files(velmo_mixer* mixer);

/// Returns the index that a file will have after the current removal. Only call this in the `on_audio_file_removal`
/// function of velmo_hooks.h, and only for files that aren't removed.
uint32_t velmo_mixer_get_audio_file_index_after_removal(const velmo_mixer* mixer, uint32_t index);
