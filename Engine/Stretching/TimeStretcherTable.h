// The time stretcher as the engine sees it. Its instances come from the StretcherWorkshop and go back there. Those that
// are taken live never have the finest mode.

#pragma once

#include "velmo_tables.h"

#include <cstdint>

namespace Sampler
{

void velmo_timestretch_populate_struct(velmo_time_stretcher* table);

/// Makes enough idle instances for the first live chords. Not for the audio thread.
void prepareTimeStretchers(float quality, std::uint32_t sampleRate, std::uint8_t channels);

} // namespace Sampler
