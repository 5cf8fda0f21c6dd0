/*
 * Keeps the generators of the mixer and their buses in step. Each generator has a bus of the same
 * name, which refers to it by its index in the vector `generators`. Adding is possible while the
 * mixer runs, but not during a render, and undoes its steps on failure. Removing needs a stopped
 * mixer and corrects the indexes of the remaining buses.
 */
#include "playback/velmo_sfz_generator.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_midi_track.h"
#include "sfz/velmo_sfz_render.h"

void velmo_generator_destroy(velmo_generator* generator)
{
    velmo_sfz_player_destroy(generator->player);
    generator->player = nullptr;
}

velmo_result velmo_mixer_add_sfz_player_generator(velmo_mixer* mixer, const char* name)
{
    if (velmo_mixer_is_busy_rendering(mixer))
        return velmo_error_forbidden;
    if (!velmo_is_valid_name(name))
        return velmo_error_invalidinput;
    if (velmo_mixer_is_bus_name_taken(mixer, name))
        return velmo_error_duplicate;

    velmo_generator generator{.generator_type = velmo_generator_type_sfz_player};
    velmo_copy_name(generator.name, name);
    if (const velmo_result result = velmo_sfz_player_create(mixer, &generator.player))
        return result;
    // From here on, the vector owns the player. If appending fails, the local generator is still
    // the only owner, so it has to be destroyed by hand.
    if (!velmo_vector_append(&mixer->generators, generator))
    {
        velmo_generator_destroy(&generator);
        return velmo_error_outofmemory;
    }

    // Add the bus last, because buses can't be removed while the mixer is running. If adding the bus fails, only the
    // generator has to be removed again.
    const velmo_result result = velmo_mixer_add_generator_bus(mixer, mixer->generators.size - 1, false, false);
    if (result != velmo_success)
        velmo_vector_pop_back(&mixer->generators);
    return result;
}

velmo_result velmo_mixer_remove_generator(velmo_mixer* mixer, const char* name)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    // Positions are counted from 1, and 0 means that there is no such generator.
    const uint32_t position = velmo_mixer_find_generator_by_name(mixer, name);
    if (!position)
        return velmo_error_generatornotfound;

    const velmo_result result = velmo_mixer_remove_bus(mixer, velmo_mixer_find_generator_bus_by_name(mixer, name) - 1);
    // Must come before the erasing, while the index still refers to this generator.
    velmo_mixer_midi_track_hook_generator_removal(mixer, position - 1);
    velmo_vector_erase(&mixer->generators, position - 1);
    // Erasing moves the later generators down by one. For example, if the second of three is
    // removed, `position` is 2, and the bus with index 2 gets index 1.
    for (velmo_bus& bus : mixer->buses)
        if (bus.kind == velmo_bus_kind_generator && bus.generator_index >= position)
            --bus.generator_index;
    return result;
}
