// Adds and removes SFZ players together with their buses. The SFZ player is the only kind of generator. The caller must
// hold the mixer lock. velmo.h lists the errors.
#pragma once

#include "velmo.h"

struct velmo_generator;

[[nodiscard]] velmo_result velmo_mixer_add_sfz_player_generator(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_mixer_remove_generator(velmo_mixer* mixer, const char* name);
/// Destroys the player of a generator. The vector `generators` of the mixer calls this for each generator that is
/// removed from it.
void velmo_generator_destroy(velmo_generator* generator);
