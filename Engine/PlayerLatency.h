// Tells the SFZ player how late its audio is heard, so that notes that wait for a beat start early enough.

#pragma once

#include <cstdint>
#include <string>

namespace Sampler
{

class EngineBase;

/// Sets the number of frames between rendering the audio and hearing it. Notes that wait for a beat start earlier by
/// this time.
void setPlayerLatency(const EngineBase& engine, const std::string& generator, std::uint32_t frameCount);

} // namespace Sampler
