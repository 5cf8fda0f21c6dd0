// Opening a file by its path. Any thread, with or without the mixer lock.
#pragma once

#include "velmo_result.h"
#include "velmo_tables.h"

/// An open file: call `functions` with `instance`.
struct velmo_reader
{
    const velmo_data_reader_functions* functions = nullptr;
    void* instance = nullptr;
    const velmo_memory_functions* memory = nullptr;
};

/// Opens a resolved path: as an entry of the archive if one is set, else through the mixer's data reader. `memory` must
/// outlive the reader. Errors: outofmemory, filenotfound, those of `velmo_archive_open_entry`.
[[nodiscard]] velmo_result velmo_mixer_construct_reader(velmo_mixer* mixer, const char* path,
                                                        const velmo_memory_functions* memory, velmo_reader* reader);
/// The same, whether or not an archive is set. Errors: outofmemory, filenotfound.
[[nodiscard]] velmo_result velmo_mixer_open_file(velmo_mixer* mixer, const char* path,
                                                 const velmo_memory_functions* memory, velmo_reader* reader);
void velmo_reader_destroy(velmo_reader* reader);

/// Reads at the current position, waiting if need be. False unless all `size` bytes came.
[[nodiscard]] bool velmo_reader_read_exactly(const velmo_reader* reader, void* buffer, uint64_t size);
[[nodiscard]] bool velmo_reader_read_at(const velmo_reader* reader, uint64_t position, void* buffer, uint64_t size);
uint64_t velmo_reader_get_size(const velmo_reader* reader);
