// The player's pool of voices, the voices of each patch, and the limits on their number.
// Audio thread, but for allocating and freeing the pool: no locks, no allocation, no files.
#pragma once

#include "sfz/velmo_sfz_patch.h"
#include "sfz/velmo_sfz_voice.h"

#include <cstdint>

struct velmo_sfz_voice_pool;

inline constexpr uint32_t velmo_sfz_voice_capacity = 8192;

/// False when memory runs out.
[[nodiscard]] bool velmo_sfz_voice_pool_initialize(velmo_sfz_voice_pool* pool, const velmo_memory_functions* memory);
/// The same. Harmless when it has them already.
[[nodiscard]] bool velmo_sfz_voice_pool_reserve_stretchers(velmo_sfz_voice_pool* pool,
                                                           const velmo_memory_functions* memory);
/// No voice is in use any more.
void velmo_sfz_voice_pool_destroy(velmo_sfz_voice_pool* pool, const velmo_memory_functions* memory);

/// Appends a voice to the patch, which has been rendered up to the strike. When the pool runs low, a voice of the
/// busiest patch makes way.
void velmo_sfz_patch_start_voice(velmo_sfz_patch* patch, const velmo_sfz_region& region, const velmo_sfz_sound& sound,
                                 const velmo_sfz_strike& strike);

/// Closes the voice after `previous`, or the first one for null.
void velmo_sfz_patch_close_voice(velmo_sfz_patch* patch, velmo_sfz_voice* previous);

/// Fades out voices above the patch's soft and hard limit, those that are missed least.
void velmo_sfz_patch_limit_voices(velmo_sfz_patch* patch);

/// Takes the patches that have no voices left out of the player's list.
void velmo_sfz_player_unlist_silent_patches(velmo_sfz_player* player);

/// Calls `operation(velmo_sfz_voice*)` for each voice of the patch, oldest first. It doesn't close any.
template <typename Operation>
void velmo_sfz_patch_for_each_voice(velmo_sfz_patch* patch, Operation operation)
{
    for (velmo_sfz_voice* voice = patch->runtime.first_voice; voice; voice = voice->next)
        operation(voice);
}
