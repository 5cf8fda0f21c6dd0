// Opens and reads files. These functions can be called on any thread, with or without the mixer lock.
#pragma once

#include "velmo_result.h"
#include "velmo_tables.h"

/// An open file. `functions` are the functions that read it, and `instance` is their first argument.
struct velmo_reader
{
    const velmo_data_reader_functions* functions = nullptr;
    void* instance = nullptr;
    const velmo_memory_functions* memory = nullptr;
};

/// Opens a file. If the mixer uses a ZIP archive, looks for the file in this archive. Otherwise opens it with the
/// functions in the mixer's `data_reader`. `path` must be a result of velmo_mixer_resolve_path. `memory` must outlive
/// the reader. Errors: outofmemory, filenotfound, and those of `velmo_archive_open_entry`.
[[nodiscard]] velmo_result velmo_mixer_construct_reader(velmo_mixer* mixer, const char* path,
                                                        const velmo_memory_functions* memory, velmo_reader* reader);
/// Like velmo_mixer_construct_reader, but never looks for the file in the mixer's ZIP archive. Errors: outofmemory,
/// filenotfound.
[[nodiscard]] velmo_result velmo_mixer_open_file(velmo_mixer* mixer, const char* path,
                                                 const velmo_memory_functions* memory, velmo_reader* reader);
void velmo_reader_destroy(velmo_reader* reader);

/// Reads from the current position, and may wait for the disk. Returns false if fewer than `size` bytes could be read.
[[nodiscard]] bool velmo_reader_read_exactly(const velmo_reader* reader, void* buffer, uint64_t size);
[[nodiscard]] bool velmo_reader_read_at(const velmo_reader* reader, uint64_t position, void* buffer, uint64_t size);
uint64_t velmo_reader_get_size(const velmo_reader* reader);
