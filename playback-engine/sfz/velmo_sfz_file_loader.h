// Reads SFZ files from disk or from an archive, and parses them.
#pragma once

#include "sfz/velmo_sfz_file.h"
#include "velmo_sfz_editing.h"

/// Reads and parses an SFZ file. Call velmo_sfz_file_release when you no longer need the result. If the text is
/// invalid, `error` receives the kind and the position of the mistake, and the diagnostics callback is called. `error`
/// may be null. Call this without the mixer lock, because reading can take a long time. Errors: filenotfound, reading,
/// invalidinput, outofmemory.
[[nodiscard]] velmo_result velmo_sfz_file_load(velmo_mixer* mixer, const char* path, velmo_sfz_parser_error* error,
                                               velmo_sfz_file** file);
