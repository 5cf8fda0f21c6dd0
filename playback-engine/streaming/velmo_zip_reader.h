// Finds files in a ZIP or ZIP64 archive. Only files that aren't compressed can be read. Their checksums aren't checked.
//
// The list of files is read once and never changes. So several threads can search it at the same time, but each thread
// needs its own reader for the archive.
#pragma once

#include "runtime/velmo_hash_table.h"
#include "runtime/velmo_vector.h"
#include "streaming/velmo_reader.h"

#include <cstdint>

struct velmo_zip_entry
{
    uint64_t header_offset;
    uint64_t size;
    bool is_stored; ///< True if the file is neither compressed nor encrypted.
};

struct velmo_zip_reader
{
    velmo_vector<velmo_zip_entry> entries;
    velmo_vector<char> names; ///< The names of all files, one after the other. Each name ends with a null character.
    HashTable entries_by_name;
};

/// Reads the list of files from the archive. If this fails, you don't have to destroy `zip`.
/// Errors: unknownformat (this isn't a ZIP archive), unknown (the list of files is damaged), reading, outofmemory.
[[nodiscard]] velmo_result velmo_zip_reader_initialize(velmo_zip_reader* zip, const velmo_reader* archive,
                                                       const velmo_memory_functions* memory);
void velmo_zip_reader_destroy(velmo_zip_reader* zip);

/// Finds the file with exactly this name. `offset` is the position of its data in the archive.
/// Errors: filenotfound, unsupportedcompressionmethod, unknown (the archive is damaged), reading.
[[nodiscard]] velmo_result velmo_zip_reader_find_data_offset_for_file(const velmo_zip_reader* zip,
                                                                      const velmo_reader* archive, const char* path,
                                                                      uint64_t* offset, uint64_t* size);
