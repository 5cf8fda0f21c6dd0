// The directory of a ZIP archive, ZIP64 included, for finding the bytes of stored entries. Checksums aren't read.
// Once initialised it never changes, so any number of threads may search it, each with a reader of its own.
#pragma once

#include "runtime/velmo_hash_table.h"
#include "runtime/velmo_vector.h"
#include "streaming/velmo_reader.h"

#include <cstdint>

struct velmo_zip_entry
{
    uint64_t header_offset;
    uint64_t size;
    bool is_stored; ///< Neither compressed nor encrypted.
};

struct velmo_zip_reader
{
    velmo_vector<velmo_zip_entry> entries;
    velmo_vector<char> names; ///< One after the other, each with its terminator.
    HashTable entries_by_name;
};

/// Reads the directory; the record owns nothing after a failure.
/// Errors: unknownformat (no end record), unknown (a damaged directory), reading, outofmemory.
[[nodiscard]] velmo_result velmo_zip_reader_initialize(velmo_zip_reader* zip, const velmo_reader* archive,
                                                       const velmo_memory_functions* memory);
void velmo_zip_reader_destroy(velmo_zip_reader* zip);

/// Where the entry with exactly that name lies in the archive.
/// Errors: filenotfound, unsupportedcompressionmethod, unknown (no header where the directory says), reading.
[[nodiscard]] velmo_result velmo_zip_reader_find_data_offset_for_file(const velmo_zip_reader* zip,
                                                                      const velmo_reader* archive, const char* path,
                                                                      uint64_t* offset, uint64_t* size);
