// Connects the playback engine with the time stretchers of the StretcherPool. For live playing, the engine never gets a
// stretcher in the `finest` mode, because this mode would be too slow.

#pragma once

#include "velmo_tables.h"

#include <cstdint>

namespace Sampler
{

void velmo_timestretch_populate_struct(velmo_time_stretcher* table);

/// Creates enough stretchers for the first chords, so that they can start without a delay. Don't call this on the audio
/// thread.
void prepareTimeStretchers(float quality, std::uint32_t sampleRate, std::uint8_t channels);

} // namespace Sampler
