#include "sfz/velmo_sfz_removed_notes.h"

#include "mixer/velmo_mixer.h"
#include "sfz/velmo_sfz_access.h"
#include "sfz/velmo_sfz_patch_mix.h"
#include "sfz/velmo_sfz_player_record.h"
#include "sfz/velmo_sfz_voice_list.h"
#include "velmo_sfz_player.h"

#include <algorithm>

namespace
{

constexpr double fade_out_seconds = 0.01;

/// Returns a fading patch that plays into this bus. If all fading patches are playing into other buses, adds a new one.
/// Returns null if memory runs out.
velmo_sfz_patch* find_fading_patch(velmo_sfz_player* player, uint32_t destination_bus)
{
    const auto is_usable = [=](const velmo_sfz_patch* patch)
    { return patch->runtime.voice_count == 0 || patch->settings.destination_bus == destination_bus; };
    velmo_sfz_patch** found = std::ranges::find_if(player->fading_patches, is_usable);
    velmo_sfz_patch* patch = found != player->fading_patches.end() ? *found : velmo_sfz_player_add_fading_patch(player);
    if (patch)
        patch->settings.destination_bus = destination_bus;
    return patch;
}

/// Starts the fade-out of a voice, and prepares the voice for a fading patch. All settings of the fading patch have
/// their default values. So the voice itself takes over the volume, the pan and the tune of its old patch.
void leave_patch(velmo_sfz_voice* voice, const velmo_sfz_patch& patch)
{
    const velmo_sfz_patch_state& state = patch.runtime;
    for (size_t side = 0; side < voice->sides.size(); ++side)
        voice->sides[side] *= velmo_sfz_ramp_value(state.output.gains[side], state.rendered_until);
    voice->pitch += state.applied_tune;
    voice->hold = velmo_sfz_hold::nothing;
    velmo_sfz_voice_fade_out(voice, fade_out_seconds, patch.mixer->sample_rate);
}

} // namespace

velmo_sfz_patch* velmo_sfz_player_add_fading_patch(velmo_sfz_player* player)
{
    velmo_sfz_patch* patch = velmo_sfz_patch_create(player->mixer, 0);
    if (!patch || !velmo_vector_append(&player->fading_patches, patch))
    {
        velmo_sfz_patch_destroy(patch);
        return nullptr;
    }
    patch->player = player;
    patch->index = velmo_sfz_fading_patch_index;
    // The voices must not follow the controllers of any MIDI channel.
    patch->runtime.has_new_input = false;
    velmo_sfz_controllers_reset(&patch->runtime.controllers);
    velmo_sfz_patch_start_output(patch);
    return patch;
}

void velmo_sfz_player_fade_out_patch_voices(velmo_sfz_player* player, velmo_sfz_patch* patch)
{
    if (patch->runtime.voice_count == 0)
        return;
    if (velmo_sfz_patch* fading = find_fading_patch(player, patch->settings.destination_bus))
    {
        velmo_sfz_patch_for_each_voice(patch, [&](velmo_sfz_voice* voice) { leave_patch(voice, *patch); });
        velmo_sfz_patch_move_voices(patch, fading);
    }
    velmo_sfz_player_close_patch_voices(player, patch);
}

void velmo_sfz_player_end_removed_notes(velmo_sfz_player* player)
{
    for (velmo_sfz_patch* patch : player->fading_patches)
        velmo_sfz_player_close_patch_voices(player, patch);
}

velmo_result velmo_mixer_sfz_player_generator_end_removed_notes(velmo_mixer* mixer, const char* generator)
{
    if (velmo_mixer_is_busy_rendering(mixer))
        return velmo_error_forbidden;
    return velmo_sfz_with_player(mixer, generator,
                                 [](velmo_sfz_player* player)
                                 {
                                     velmo_sfz_player_end_removed_notes(player);
                                     return velmo_success;
                                 });
}

bool velmo_mixer_sfz_player_generator_has_removed_notes(velmo_mixer* mixer, const char* generator, const char* bus)
{
    const uint32_t position = velmo_mixer_find_bus_by_name(mixer, bus);
    const bool is_own = position == velmo_mixer_find_generator_bus_by_name(mixer, generator);
    const auto is_fading_there = [&](const velmo_sfz_patch* patch)
    { return patch->runtime.voice_count > 0 && patch->settings.destination_bus == (is_own ? 0 : position); };
    velmo_sfz_player* player = nullptr;
    return position != 0 && velmo_mixer_find_sfz_player(mixer, generator, &player) == velmo_success &&
           std::ranges::any_of(player->fading_patches, is_fading_there);
}
