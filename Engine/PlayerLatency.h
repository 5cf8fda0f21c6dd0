// Tells the SFZ player how late its audio is heard, so that notes that wait for a beat start early enough.

#pragma once

#include <cstdint>
#include <string>

namespace Sampler
{

class EngineBase;

/// `frameCount` is the number of frames between rendering and hearing the audio. Takes only the engine's mixer lock.
void setPlayerLatency(const EngineBase& engine, const std::string& generator, std::uint32_t frameCount);

} // namespace Sampler
