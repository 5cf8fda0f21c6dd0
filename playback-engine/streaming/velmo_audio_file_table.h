// The mixer's audio files: each path once, with a count of those who refer to it. The caller holds the mixer lock.
// A file's record and its path text keep their addresses until the file is removed; its index doesn't.
#pragma once

#include "velmo_result.h"

#include <cstdint>

struct velmo_audio_file;
struct velmo_mixer;

/// The file's position counted from 1, or 0.
uint32_t velmo_mixer_find_audio_file(velmo_mixer* mixer, const char* path);
/// The same, and counts one reference. Reads nothing. Both outputs may be null.
[[nodiscard]] uint32_t velmo_mixer_find_or_add_audio_file(velmo_mixer* mixer, const char* path, velmo_result* error,
                                                          bool* added);

// Indices count from 0 here.

void velmo_mixer_release_audio_file_reference(velmo_mixer* mixer, uint32_t index);

uint32_t velmo_mixer_get_audio_file_count(const velmo_mixer* mixer);
/// Both are null for an index beyond the table.
velmo_audio_file* velmo_mixer_get_audio_file(const velmo_mixer* mixer, uint32_t index);
const char* velmo_mixer_get_audio_file_name(const velmo_mixer* mixer, uint32_t index);

/// Removes the files without references, except those that a voice still plays or a thread still reads.
velmo_result velmo_mixer_remove_unreferenced_audio_files(velmo_mixer* mixer);
/// The same for at most so many, which bounds the time that a render has to wait.
velmo_result velmo_mixer_remove_some_unreferenced_audio_files(velmo_mixer* mixer, uint32_t max_count);
/// True after a removal means that it had to leave some: try again later.
bool velmo_mixer_has_unreferenced_audio_files(const velmo_mixer* mixer);

/// Withdraws the file that was added last, which nothing refers to.
void velmo_mixer_remove_audio_file_from_table(velmo_mixer* mixer, velmo_audio_file* file);
/// Empties the table and both caches when nothing refers to a file any more. It waits for no worker: a file that one
/// still reads is retired, and freed by a later removal.
void velmo_mixer_remove_all_audio_files(velmo_mixer* mixer);
/// Whether any file exists, in the table or retired and still being read.
bool velmo_mixer_has_audio_files(velmo_mixer* mixer);

/// For the hooks that a removal calls, once for all its files: the index that a referenced file is about to get.
uint32_t velmo_mixer_get_audio_file_index_after_removal(const velmo_mixer* mixer, uint32_t index);
