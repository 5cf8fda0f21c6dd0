#include "PlayerLatency.h"

#include "EngineBase.h"
#include "EngineError.h"
#include "velmo_sfz_player.h"

namespace Sampler
{

void setPlayerLatency(const EngineBase& engine, const std::string& generator, std::uint32_t frameCount)
{
    throwEngineErrorOnFailure(
        velmo_mixer_sfz_player_generator_set_latency(engine.getMixer(), generator.c_str(), frameCount),
        "Error when setting the latency.");
}

} // namespace Sampler
