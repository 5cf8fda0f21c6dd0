// The time stretcher as the engine sees it. Voices create and delete instances on the audio thread, and making one is
// slow, so deleted instances are kept for the whole process to reuse.

#pragma once

#include "velmo_tables.h"

#include <cstdint>

namespace Sampler
{

void velmo_timestretch_populate_struct(velmo_time_stretcher* table);

/// Makes enough idle instances for the first chords, and frees those that are too many. Not for the audio thread.
void prepareTimeStretchers(float quality, std::uint32_t sampleRate, std::uint8_t channels);

} // namespace Sampler
