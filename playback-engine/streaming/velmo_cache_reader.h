// The reader that decoders see. It serves an audio file's bytes from its whole data, its preloaded byte pages or the
// byte cache, and goes to the data reader in large pieces for the rest. Used under the file's mutex only.
#pragma once

#include "streaming/velmo_reader.h"

struct velmo_audio_file;
struct velmo_work_permits;

struct velmo_cache_reader
{
    velmo_audio_file* file;
    uint64_t size;
    uint64_t position;

    const uint8_t* window; ///< The bytes at hand: `buffer`, or the file's whole data.
    uint64_t window_start;
    uint64_t window_size;

    velmo_reader source; ///< Opened again when it is needed after a rest.
    bool keeps_source;   ///< It is one of the few that stay open at rest.
    uint64_t source_position;
    uint8_t* buffer; ///< Owned; whole pages. Null when the whole file is in memory.
    uint32_t page_size;

    // Set by whoever uses the reader at the moment.
    velmo_work_permits* permits;
    bool preloads_pages; ///< Every page that is read from stays in memory.
};

/// Their instance is a `velmo_cache_reader`, which they can neither create nor free.
extern const velmo_data_reader_functions velmo_cache_reader_functions;

/// The byte cache is configured. Errors: outofmemory, filenotfound, invalidinput (an empty file).
[[nodiscard]] velmo_result velmo_cache_reader_initialize(velmo_cache_reader* reader, velmo_audio_file* file,
                                                         velmo_work_permits* permits);
/// Doesn't touch the file, which may be gone. Harmless after a failed initialisation.
void velmo_cache_reader_destroy(velmo_cache_reader* reader, const velmo_memory_functions* memory);

/// Nothing will be read for a while. An open file may hold a descriptor, of which the host and all instances share as
/// few as 1,024: so the file is closed meanwhile, unless it is among the 128 that the whole process keeps open.
void velmo_cache_reader_rest(velmo_cache_reader* reader);

/// Opens the file's resolved path through the data reader. Errors: as above.
[[nodiscard]] velmo_result velmo_audio_file_construct_reader(velmo_audio_file* file, velmo_reader* reader,
                                                             uint64_t* size);
