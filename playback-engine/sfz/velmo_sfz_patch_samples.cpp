#include "sfz/velmo_sfz_patch_samples.h"

#include "sfz/velmo_sfz_player_record.h"
#include "streaming/velmo_audio_file_table.h"

#include <algorithm>
#include <utility>

namespace
{

bool needs_reference(const velmo_sfz_sample& sample)
{
    return sample.is_played && sample.audio_file == velmo_sfz_no_audio_file;
}

velmo_result reference(velmo_mixer* mixer, velmo_sfz_sample* sample)
{
    velmo_result result = velmo_success;
    if (const uint32_t position = velmo_mixer_find_or_add_audio_file(mixer, sample->path, &result, nullptr))
        sample->audio_file = position - 1;
    return result;
}

void release(velmo_mixer* mixer, velmo_sfz_sample* sample)
{
    if (sample->audio_file != velmo_sfz_no_audio_file)
        velmo_mixer_release_audio_file_reference(mixer, std::exchange(sample->audio_file, velmo_sfz_no_audio_file));
}

/// Returns true if the new patch can take over the reference to the sample's audio file from `predecessor`, the patch
/// that it replaces. This is possible if both patches share the parsed SFZ file. In this case, both `path` pointers are
/// equal.
bool can_hand_over(const velmo_sfz_patch* predecessor, uint32_t position, const velmo_sfz_sample& sample)
{
    if (!predecessor || position >= predecessor->content.samples.size)
        return false;
    const velmo_sfz_sample& twin = predecessor->content.samples[position];
    return twin.path == sample.path && twin.audio_file != velmo_sfz_no_audio_file;
}

} // namespace

velmo_result velmo_sfz_patch_reference_samples(velmo_sfz_patch* patch, uint32_t first, uint32_t count)
{
    for (velmo_sfz_sample& sample : std::span(patch->content.samples.data + first, count))
        if (needs_reference(sample))
            if (const velmo_result result = reference(patch->mixer, &sample))
                return result;
    return velmo_success;
}

velmo_result velmo_sfz_patch_update_references(velmo_sfz_patch* patch, velmo_sfz_patch* predecessor)
{
    velmo_vector<velmo_sfz_sample>& samples = patch->content.samples;
    for (uint32_t i = 0; i < samples.size; ++i)
        if (needs_reference(samples[i]) && !can_hand_over(predecessor, i, samples[i]))
            if (const velmo_result result = reference(patch->mixer, &samples[i]))
                return result;

    for (uint32_t i = 0; i < samples.size; ++i)
        if (needs_reference(samples[i]))
            std::swap(samples[i].audio_file, predecessor->content.samples[i].audio_file);
    velmo_sfz_patch_release_unplayed_samples(patch);
    return velmo_success;
}

void velmo_sfz_patch_release_unplayed_samples(velmo_sfz_patch* patch)
{
    for (velmo_sfz_sample& sample : patch->content.samples)
        if (!sample.is_played)
            release(patch->mixer, &sample);
}

void velmo_sfz_patch_release_samples(velmo_sfz_patch* patch)
{
    for (velmo_sfz_sample& sample : patch->content.samples)
        release(patch->mixer, &sample);
    velmo_sfz_patch_leave_loader(patch);
}

velmo_result velmo_sfz_patch_join_loader(velmo_sfz_patch* patch, velmo_sfz_player* player)
{
    if (!patch->loader && !velmo_vector_append(&player->loading_patches, patch))
        return velmo_error_outofmemory;
    patch->loader = player;
    return velmo_success;
}

void velmo_sfz_patch_leave_loader(velmo_sfz_patch* patch)
{
    if (!patch->loader)
        return;
    velmo_vector<velmo_sfz_patch*>& loading = std::exchange(patch->loader, nullptr)->loading_patches;
    velmo_vector_erase(&loading, static_cast<uint32_t>(std::ranges::find(loading, patch) - loading.begin()));
}

void velmo_sfz_patch_hook_audio_file_removal(velmo_sfz_patch* patch)
{
    for (velmo_sfz_sample& sample : patch->content.samples)
        if (sample.audio_file != velmo_sfz_no_audio_file)
            sample.audio_file = velmo_mixer_get_audio_file_index_after_removal(patch->mixer, sample.audio_file);
}
