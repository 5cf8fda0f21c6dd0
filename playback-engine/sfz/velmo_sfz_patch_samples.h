// Connects the samples of a patch with the audio files in the mixer's table. The mixer counts the references to each
// audio file, so that it can remove unused files. The caller must hold the mixer lock.
#pragma once

#include "sfz/velmo_sfz_patch.h"

#include <cstdint>

/// Gets the audio files of `count` samples, beginning with the sample at the index `first`. Skips samples that no
/// region plays, and samples that already have an audio file. If this fails, only some of the samples may have their
/// files.
[[nodiscard]] velmo_result velmo_sfz_patch_reference_samples(velmo_sfz_patch* patch, uint32_t first, uint32_t count);

/// Gets the audio files of all samples that a region plays, and releases the files of all other samples. `predecessor`
/// is the patch that will be replaced, or null. If both patches share the parsed SFZ file, moves the references to the
/// audio files from `predecessor` to `patch`. This is faster than finding each file in the mixer's table. If this
/// function fails, `predecessor` keeps all its references.
[[nodiscard]] velmo_result velmo_sfz_patch_update_references(velmo_sfz_patch* patch, velmo_sfz_patch* predecessor);

void velmo_sfz_patch_release_unplayed_samples(velmo_sfz_patch* patch);

/// Releases all audio files. If the patch is detached, also removes it from the `loading_patches` of its player.
void velmo_sfz_patch_release_samples(velmo_sfz_patch* patch);

/// Adds a detached patch to the player's `loading_patches`. Call this before the patch gets its audio files. The player
/// can then update the indices in the patch when files are removed from the mixer's table.
[[nodiscard]] velmo_result velmo_sfz_patch_join_loader(velmo_sfz_patch* patch, velmo_sfz_player* player);
/// Removes a detached patch from the `loading_patches` of its player. Does nothing if the patch isn't in this list.
void velmo_sfz_patch_leave_loader(velmo_sfz_patch* patch);
