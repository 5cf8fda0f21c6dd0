// Reading an SFZ file through the mixer's data reader.
#pragma once

#include "sfz/velmo_sfz_file.h"
#include "velmo_sfz_editing.h"

/// Reads and parses a file, and gives the caller its one reference. A parse error fills `error`, which may be null,
/// and goes to the diagnostics callback. Needs no lock. Errors: filenotfound, reading, invalidinput, outofmemory.
[[nodiscard]] velmo_result velmo_sfz_file_load(velmo_mixer* mixer, const char* path, velmo_sfz_parser_error* error,
                                               velmo_sfz_file** file);
