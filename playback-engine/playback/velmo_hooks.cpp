/*
 * Passes removals in the mixer on to the music and SFZ code: a removed bus to the action presets
 * and then to each generator's player, a removed audio file to the players only.
 */
#include "playback/velmo_hooks.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_action_preset_references.h"
#include "music/velmo_track.h"
#include "sfz/velmo_sfz_render.h"

namespace
{

void on_bus_removal(velmo_mixer* mixer, uint32_t bus_index)
{
    velmo_mixer_action_preset_hook_bus_removal(mixer, bus_index);
    for (const velmo_generator& generator : mixer->generators)
        velmo_sfz_player_hook_bus_removal(generator.player, bus_index);
}

// The callback isn't told which file is removed, so it notifies the player of every generator.
void on_audio_file_removal(velmo_mixer* mixer)
{
    for (const velmo_generator& generator : mixer->generators)
        velmo_sfz_player_hook_audio_file_removal(generator.player);
}

} // namespace

const velmo_mixer_hooks velmo_playback_hooks{
    .on_bus_removal = on_bus_removal,
    .on_slot_clearing = velmo_mixer_action_preset_hook_bus_slot_clearing,
    .on_audio_file_removal = on_audio_file_removal,
    .get_track_bus_name = velmo_mixer_get_track_bus_name,
    .find_track_bus = velmo_mixer_find_track_bus_by_name,
};
