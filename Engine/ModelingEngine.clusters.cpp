// The part of ModelingEngine that manages patch clusters and their time stretchers.

#include "ModelingEngine.h"

#include "Stretching/TimeStretcherTable.h"
#include "velmo_sfz_player.h"

namespace Sampler
{

void ModelingEngine::setup()
{
    const std::lock_guard bridge(*this);
    velmo_timestretch_populate_struct(&timeStretcher);
}

void ModelingEngine::reinitialize(std::uint32_t newSampleRate)
{
    const std::lock_guard bridge(*this);
    Engine::reinitialize(newSampleRate);
    for (const float quality : clusterQualities)
        prepareTimeStretchers(quality, newSampleRate, getChannels());
}

std::uint32_t ModelingEngine::sfzPlayerGeneratorAddPatchCluster(const std::string& generator, float quality)
{
    std::uint32_t cluster = 0;
    {
        const std::lock_guard bridge(*this);
        call("Error adding patch cluster.", velmo_mixer_sfz_player_generator_add_patch_cluster, generator,
             &timeStretcher, quality);
        cluster = invoke(velmo_sfz_player_generator_get_patch_cluster_count, generator);
        clusterQualities.insert(quality);
    }
    prepareTimeStretchers(quality, getSampleRate(), getChannels());
    return cluster;
}

void ModelingEngine::sfzPlayerGeneratorSetPatchCluster(const std::string& generator, std::uint32_t patch,
                                                       std::uint32_t cluster)
{
    call("Error setting patch cluster.", velmo_sfz_player_generator_set_patch_cluster, generator, patch, cluster);
}

void ModelingEngine::sfzPlayerGeneratorSetPatchClusterAutoTempo(const std::string& generator, std::uint32_t cluster,
                                                                bool on)
{
    call("Error setting auto tempo", velmo_mixer_sfz_player_generator_set_patch_cluster_auto_tempo, generator, cluster,
         on);
}

} // namespace Sampler
