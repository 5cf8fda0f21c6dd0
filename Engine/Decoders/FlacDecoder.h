// The decoder "FLAC". The engine tries this decoder first for every file.
//
// Opening a file fails with `velmo_error_unknownformat` if the file isn't a FLAC file, or if its number of frames is
// unknown. It fails with `velmo_error_invalidformat` if the file is longer than a second, but has no seek table.
//
// At the end of the file, and before damaged data, the decoder returns fewer frames than requested. If there are no
// frames to return, reading fails with `velmo_error_reading`.
//
// Closing the decoder frees memory, but doesn't access the file.

#pragma once

#include "velmo_tables.h"

#include <string>

namespace Sampler
{

void velmo_flac_decoder_populate_struct(velmo_decoder* table);

/// Returns true if the only reason why this FLAC file can't be played is that it has no seek table. May wait for the
/// disk.
bool lacksSeekTable(const std::string& path);
inline constexpr const char* seekTableIsMissing =
    "This FLAC file is so long that it needs a seek table. To add one, use the program metaflac.";

} // namespace Sampler
