// Lets the notes of a removed patch fade out. Without this, they would end with a click.
//
// The player has some patches without regions, its *fading patches*. When a patch is removed, its voices move to one of
// them, and the audio thread continues to render them for a few milliseconds. So the thread that removes the patch, and
// holds the mixer lock, doesn't have to wait until the notes have faded out. The memory of the removed patch can be
// freed at once, because a voice has copied all values that it needs, and keeps its audio file open.
#pragma once

#include <cstdint>

struct velmo_sfz_patch;
struct velmo_sfz_player;

/// The `index` of all fading patches. Unlike other patches, they aren't in `player->patches`.
inline constexpr uint32_t velmo_sfz_fading_patch_index = UINT32_MAX;

/// Adds a fading patch to the player, and returns it. Returns null if memory runs out.
[[nodiscard]] velmo_sfz_patch* velmo_sfz_player_add_fading_patch(velmo_sfz_player* player);

/// Moves all voices of the patch to a fading patch that plays into the same bus. This only allocates memory if notes
/// are already fading out on other buses. If memory runs out, the voices end at once. The caller must hold the mixer
/// lock.
void velmo_sfz_player_fade_out_patch_voices(velmo_sfz_player* player, velmo_sfz_patch* patch);

/// Ends all notes that are still fading out. The caller must hold the mixer lock.
void velmo_sfz_player_end_removed_notes(velmo_sfz_player* player);
