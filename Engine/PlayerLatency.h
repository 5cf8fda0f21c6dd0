// Tells the SFZ player how late its audio is heard, so that notes that wait for a beat start early enough.

#pragma once

#include <cstdint>
#include <string>

namespace Sampler
{

class EngineBase;

/// Sets the number of frames between rendering the audio and hearing it. Some patches delay their notes until the next
/// beat. Such a note starts earlier by this time, so that it is heard exactly on the beat.
void setPlayerLatency(const EngineBase& engine, const std::string& generator, std::uint32_t frameCount);

} // namespace Sampler
