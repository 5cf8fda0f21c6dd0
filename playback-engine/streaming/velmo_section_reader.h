// Reads a part of a file as if it were a separate file. This is used for the files in a ZIP archive.
#pragma once

#include "streaming/velmo_reader.h"

#include <cstdint>

/// Changes an open `reader` so that it only reads the `size` bytes after `offset`. If this fails, `reader` is
/// destroyed. Errors: velmo_error_reading, velmo_error_outofmemory.
[[nodiscard]] velmo_result velmo_section_reader_wrap(velmo_reader* reader, uint64_t offset, uint64_t size);
