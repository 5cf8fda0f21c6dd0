// The life of the one kind of generator, the SFZ player, with its bus. The caller holds the mixer lock; velmo.h lists
// the errors.
#pragma once

#include "velmo.h"

struct velmo_generator;

[[nodiscard]] velmo_result velmo_mixer_add_sfz_player_generator(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_mixer_remove_generator(velmo_mixer* mixer, const char* name);
/// The element destructor of the mixer's `generators`.
void velmo_generator_destroy(velmo_generator* generator);
