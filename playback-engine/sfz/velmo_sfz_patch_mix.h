// Renders the voices of a patch and adds them to the bus of the patch. A block is rendered in several parts if the
// patch receives events in the middle of the block. Events for other patches don't matter. Called on the audio thread.
#pragma once

#include <cstdint>

struct velmo_sfz_patch;

/// Continues to render the patch up to `time`. This is a time on the player's clock, and mustn't lie after the end of
/// the current buffer.
void velmo_sfz_patch_mix_until(velmo_sfz_patch* patch, int64_t time);

/// Call this before you start the first voice of a silent patch. Sets the volume and the pan of the patch immediately.
/// Otherwise, they would glide from their old values while the note begins.
void velmo_sfz_patch_start_output(velmo_sfz_patch* patch);
