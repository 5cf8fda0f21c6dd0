#include "sfz/velmo_sfz_render.h"

#include "runtime/velmo_memory.h"
#include "sfz/velmo_sfz_patch.h"
#include "sfz/velmo_sfz_player_record.h"
#include "velmo_internal.h"

velmo_result velmo_sfz_player_create(velmo_mixer* mixer, velmo_sfz_player** player)
{
    *player = velmo_allocate_zeroed<velmo_sfz_player>(&mixer->allocator);
    if (!*player)
        return velmo_error_outofmemory;
    (*player)->mixer = mixer;
    return velmo_success;
}

void velmo_sfz_player_destroy(velmo_sfz_player* player)
{
    if (player)
        velmo_deallocate(&player->mixer->allocator, player);
}

void velmo_sfz_player_reset_runtime_state(velmo_sfz_player*) {}
void velmo_sfz_player_hook_audio_file_removal(velmo_sfz_player*) {}
void velmo_sfz_player_hook_bus_removal(velmo_sfz_player*, uint32_t) {}
bool velmo_sfz_player_need_more_data(const velmo_sfz_player*)
{
    return false;
}
velmo_result velmo_sfz_player_issue_read_requests(velmo_sfz_player*)
{
    return velmo_success;
}
void velmo_sfz_player_attempt_to_combine_buffers(velmo_sfz_player*) {}
velmo_buffer* velmo_sfz_player_get_mixed_buffer(velmo_sfz_player*)
{
    return nullptr;
}
void velmo_sfz_patch_state_initialize(velmo_sfz_patch_state* state)
{
    *state = {};
}
void velmo_sfz_player_hook_patch_removal(velmo_sfz_player*, velmo_sfz_patch*) {}
void velmo_sfz_player_close_patch_voices(velmo_sfz_player*, velmo_sfz_patch*) {}
