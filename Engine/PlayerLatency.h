// How late the SFZ player is heard, for what waits for a beat.

#pragma once

#include <cstdint>
#include <string>

namespace Sampler
{

class EngineBase;

/// What waits for a beat starts so many frames earlier. Takes the engine's mixer lock only.
void setPlayerLatency(const EngineBase& engine, const std::string& generator, std::uint32_t frameCount);

} // namespace Sampler
