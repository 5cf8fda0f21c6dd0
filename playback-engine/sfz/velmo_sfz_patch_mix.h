// Renders the voices of one patch into its bus. A patch is rendered only as far as the next event that it hears, so
// events for other patches don't cut its work into pieces. Audio thread.
#pragma once

#include <cstdint>

struct velmo_sfz_patch;

/// Renders from where the patch stands up to `time`, which lies within the current buffer or at its end.
void velmo_sfz_patch_mix_until(velmo_sfz_patch* patch, int64_t time);

/// Before a patch without voices gets its first: its gain takes its place at once, and nothing is heard.
void velmo_sfz_patch_start_output(velmo_sfz_patch* patch);
