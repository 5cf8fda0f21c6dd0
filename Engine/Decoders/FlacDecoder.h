// The decoder "FLAC". The engine tries this decoder first for every file. Its functions return these errors:
//
// open:  unknownformat if the file isn't a FLAC file or doesn't contain its length; invalidformat if it's longer than a
//        second but has no seek table; unknown if there is no reader; outofmemory
// read:  reading if there are no frames to return. At the end of the file, or before damaged data, it returns fewer
//        frames than requested.
// seek:  invalidinput if the frame is beyond the end; reading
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
