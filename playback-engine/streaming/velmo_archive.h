// Lets a mixer read all its files from a ZIP archive instead of the file system.
//
// Several threads can read from the archive at the same time without holding the mixer lock. To make this safe, a
// `velmo_archive` never changes after it has been loaded, and it is only freed when no thread uses it any more. Each
// thread opens the ZIP file separately.
#pragma once

#include "velmo_tables.h"

struct velmo_archive;
struct velmo_reader;

// The caller of these three functions must hold the mixer lock. velmo_project.h describes the errors.

[[nodiscard]] velmo_result velmo_mixer_set_archive(velmo_mixer* mixer, const char* path);
const char* velmo_mixer_get_archive_path(const velmo_mixer* mixer);
void velmo_mixer_close_archive(velmo_mixer* mixer);

// The functions below can be called on any thread, with or without the mixer lock.

/// Returns the archive that the mixer uses, or null if there is none. Call velmo_archive_release when you no longer
/// need the archive.
[[nodiscard]] velmo_archive* velmo_mixer_retain_archive(velmo_mixer* mixer);
/// Call this when you no longer need an archive that velmo_mixer_retain_archive has returned. The archive is freed when
/// no thread uses it any more. `archive` may be null.
void velmo_archive_release(velmo_archive* archive);

/// Opens a file in the archive. `path` is the path of this file within the archive. You can continue to use `reader`
/// after you have released the archive.
/// Errors: filenotfound, unsupportedcompressionmethod, unknown (the archive is damaged), reading, outofmemory.
[[nodiscard]] velmo_result velmo_archive_open_entry(const velmo_archive* archive, const char* path,
                                                    const velmo_memory_functions* memory, velmo_reader* reader);
