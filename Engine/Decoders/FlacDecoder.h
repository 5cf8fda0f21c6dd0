// The decoder "FLAC". The engine offers it every file first.
//
// open:  unknownformat for a foreign stream or one of unknown length; invalidformat for one that is longer than a
//        second and has no seek points; unknown without a reader; outofmemory
// read:  fewer frames at the end or before damage; reading when there are none
// seek:  invalidinput at or beyond the length; reading
//
// Closing and freeing an instance release nothing to the system, so the audio thread may do both.

#pragma once

#include "velmo_tables.h"

#include <string>

namespace Sampler
{

void velmo_flac_decoder_populate_struct(velmo_decoder* table);

/// Whether it is a FLAC file that is refused only for want of seek points. Waits for the disk.
bool lacksSeekTable(const std::string& path);
inline constexpr const char* seekTableIsMissing = "A FLAC file of this length needs a seek table, and it has none.";

} // namespace Sampler
