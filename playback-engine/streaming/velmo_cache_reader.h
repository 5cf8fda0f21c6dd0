// Decoders read the bytes of an audio file through this reader. If the bytes are already in memory, the reader copies
// them from there. Otherwise it reads a large piece of the file from the disk.
//
// The caller of these functions must hold the `mutex` of the file.
#pragma once

#include "streaming/velmo_reader.h"

struct velmo_audio_file;
struct velmo_work_permits;

struct velmo_cache_reader
{
    velmo_audio_file* file;
    uint64_t size;
    uint64_t position;

    /// The bytes of the file that can be copied without reading from the disk. Points to `buffer`, or to the whole file
    /// if it is in memory.
    const uint8_t* window;
    uint64_t window_start;
    uint64_t window_size;

    velmo_reader source; ///< The file on the disk. It is usually closed when no thread is using the reader.
    bool keeps_source;   ///< True if `source` stays open even when no thread is using the reader.
    uint64_t source_position;
    uint8_t* buffer; ///< Owned. Null if the whole file is in memory.
    uint32_t page_size;

    // These members are set by the thread that currently uses the reader. `permits` is null if this thread isn't a
    // worker of the preloader pool.
    velmo_work_permits* permits;
    bool preloads_pages; ///< If this is true, all bytes that are read stay in memory until the file is unloaded.
};

/// The functions that decoders call to read the file. Their first argument is a `velmo_cache_reader`. `create_instance`
/// and `free_instance` are null, because decoders don't own the reader.
extern const velmo_data_reader_functions velmo_cache_reader_functions;

/// Opens the file, unless the whole file is in memory. The byte cache must already be configured. Errors: outofmemory,
/// filenotfound, invalidinput (the file is empty).
[[nodiscard]] velmo_result velmo_cache_reader_initialize(velmo_cache_reader* reader, velmo_audio_file* file,
                                                         velmo_work_permits* permits);
/// You can call this even if velmo_cache_reader_initialize has failed, or if `reader->file` has already been destroyed.
void velmo_cache_reader_destroy(velmo_cache_reader* reader, const velmo_memory_functions* memory);

/// Call this if you won't read for a while. It usually closes the file, but up to 128 files in the whole process stay
/// open, because this makes the next read faster. The limit is low because the host and all players may have to share
/// 1,024 file descriptors.
void velmo_cache_reader_limit_open_files(velmo_cache_reader* reader);

/// Opens the file, and stores its size in bytes in `size`. Errors: outofmemory, filenotfound, invalidinput (the file is
/// empty).
[[nodiscard]] velmo_result velmo_audio_file_construct_reader(velmo_audio_file* file, velmo_reader* reader,
                                                             uint64_t* size);
