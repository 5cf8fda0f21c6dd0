// The pages of one stream in an Ogg file. Only whole pages with a right checksum are ever handed out.
#pragma once

#include "runtime/velmo_vector.h"
#include "streaming/velmo_reader.h"

#include <ogg/ogg.h>

struct velmo_ogg_page
{
    uint64_t start;
    uint64_t end;
    int64_t granule; ///< The frames that are complete with this page; negative when no packet ends on it.
    uint32_t serial;
};

struct velmo_ogg_file
{
    velmo_reader reader;
    uint64_t size;
    uint32_t serial;                  ///< That of the file's first page.
    velmo_vector<uint8_t> page_bytes; ///< The page read last.
};

/// Errors, also of the functions below: invalidformat (there is no such page), reading, outofmemory.
[[nodiscard]] velmo_result velmo_ogg_read_page(velmo_ogg_file* file, uint64_t position, velmo_ogg_page* page);

/// The last page that starts at or after `from` and has a granule position of at most `granule`.
[[nodiscard]] velmo_result velmo_ogg_find_page(velmo_ogg_file* file, uint64_t from, int64_t granule,
                                               velmo_ogg_page* page);
/// The last page that starts at or after `from` and has a granule position.
[[nodiscard]] velmo_result velmo_ogg_find_last_page(velmo_ogg_file* file, uint64_t from, velmo_ogg_page* page);

/// The page read last, until the next one is read.
ogg_page velmo_ogg_get_page(velmo_ogg_file* file);
