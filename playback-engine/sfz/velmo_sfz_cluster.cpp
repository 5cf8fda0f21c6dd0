// Public functions for clusters. A cluster is a group of patches that are time-stretched to the host's tempo with the
// same settings.
#include "sfz/velmo_sfz_access.h"
#include "sfz/velmo_sfz_player_record.h"
#include "sfz/velmo_sfz_voice_list.h"

namespace
{

bool is_usable(const velmo_time_stretcher* table)
{
    return table && table->create_instance && table->delete_instance && table->get_required_input_frames &&
           table->process && table->set_factors;
}

} // namespace

velmo_result velmo_mixer_sfz_player_generator_add_patch_cluster(velmo_mixer* mixer, const char* generator,
                                                                const velmo_time_stretcher* stretcher, float quality)
{
    const auto add = [&](velmo_sfz_player* player)
    {
        if (!is_usable(stretcher) || !(quality >= 0 && quality <= 1))
            return velmo_error_invalidinput;
        const bool is_added = velmo_sfz_voice_pool_reserve_stretchers(&player->voices, &mixer->allocator) &&
                              velmo_vector_append(&player->clusters, {*stretcher, quality, false});
        return is_added ? velmo_success : velmo_error_outofmemory;
    };
    return velmo_sfz_with_player(mixer, generator, add);
}

uint32_t velmo_sfz_player_generator_get_patch_cluster_count(velmo_mixer* mixer, const char* generator)
{
    return velmo_sfz_count_locked(mixer, generator,
                                  [](const velmo_sfz_player* player) { return player->clusters.size; });
}

velmo_result velmo_mixer_sfz_player_generator_set_patch_cluster_auto_tempo(velmo_mixer* mixer, const char* generator,
                                                                           uint32_t cluster, bool on)
{
    const auto set = [&](velmo_sfz_player* player)
    {
        if (cluster == 0 || cluster > player->clusters.size)
            return velmo_error_invalidinput;
        player->clusters[cluster - 1].auto_tempo = on;
        for (velmo_sfz_patch* patch = player->first_listed; patch; patch = patch->runtime.next_listed)
            if (patch->settings.cluster == cluster)
                velmo_sfz_patch_for_each_voice(patch, velmo_sfz_voice_interrupt);
        return velmo_success;
    };
    return velmo_sfz_with_player(mixer, generator, set);
}
