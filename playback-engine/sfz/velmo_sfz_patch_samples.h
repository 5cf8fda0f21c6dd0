// The references that a patch's samples hold to the mixer's audio files. The caller holds the mixer lock.
#pragma once

#include "sfz/velmo_sfz_patch.h"

#include <cstdint>

/// Gives an audio file to each played sample that has none, among `count` from `first` on. Those done before a failure
/// keep theirs.
[[nodiscard]] velmo_result velmo_sfz_patch_reference_samples(velmo_sfz_patch* patch, uint32_t first, uint32_t count);

/// Gives an audio file to every played sample, and lets go of the others'. A `predecessor` (may be null) that is on its
/// way out hands over its references where it can, which saves a redeploy the look-ups; it loses none on a failure.
[[nodiscard]] velmo_result velmo_sfz_patch_update_references(velmo_sfz_patch* patch, velmo_sfz_patch* predecessor);

void velmo_sfz_patch_release_unplayed_samples(velmo_sfz_patch* patch);

/// Lets go of every audio file, and leaves the `loading_patches` of the patch's loader.
void velmo_sfz_patch_release_samples(velmo_sfz_patch* patch);

/// Enters a detached patch into the player's `loading_patches`, so that its references follow the removal of files.
[[nodiscard]] velmo_result velmo_sfz_patch_join_loader(velmo_sfz_patch* patch, velmo_sfz_player* player);
/// Harmless without a loader.
void velmo_sfz_patch_leave_loader(velmo_sfz_patch* patch);
