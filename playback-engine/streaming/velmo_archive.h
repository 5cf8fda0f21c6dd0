// The ZIP archive from which a mixer reads all its files while one is set.
//
// Workers and patch loaders open files without the mixer lock. So an archive never changes, is counted by those who
// are using it, and each reader opens the archive's file for itself.
#pragma once

#include "velmo_tables.h"

struct velmo_archive;
struct velmo_reader;

// The caller holds the mixer lock; velmo_project.h lists the errors.

[[nodiscard]] velmo_result velmo_mixer_set_archive(velmo_mixer* mixer, const char* path);
const char* velmo_mixer_get_archive_path(const velmo_mixer* mixer);
void velmo_mixer_close_archive(velmo_mixer* mixer);

// Any thread.

/// Null when none is set.
[[nodiscard]] velmo_archive* velmo_mixer_retain_archive(velmo_mixer* mixer);
/// Null is harmless.
void velmo_archive_release(velmo_archive* archive);

/// The reader doesn't need the archive record any more.
/// Errors: filenotfound, unsupportedcompressionmethod, unknown (the archive is damaged), reading, outofmemory.
[[nodiscard]] velmo_result velmo_archive_open_entry(const velmo_archive* archive, const char* path,
                                                    const velmo_memory_functions* memory, velmo_reader* reader);
