// A reader of one stretch of another reader's file, as if it were a file of its own.
#pragma once

#include "streaming/velmo_reader.h"

#include <cstdint>

/// Narrows the open `reader` to `size` bytes from `offset` on. A failure destroys it. Errors: reading, outofmemory.
[[nodiscard]] velmo_result velmo_section_reader_wrap(velmo_reader* reader, uint64_t offset, uint64_t size);
