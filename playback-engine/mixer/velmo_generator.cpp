#include "mixer/velmo_generator.h"

#include "midi/velmo_midi_track.h"
#include "mixer/velmo_names.h"
#include "sfz/velmo_sfz_render.h"
#include "velmo_internal.h"

void velmo_generator_destroy(velmo_generator* generator)
{
    velmo_sfz_player_destroy(generator->player);
    generator->player = nullptr;
}

uint32_t velmo_mixer_get_generator_count(const velmo_mixer* mixer)
{
    return mixer->generators.size;
}

uint32_t velmo_mixer_find_generator_by_name(velmo_mixer* mixer, const char* name)
{
    return velmo_find_by_name(mixer->generators, name);
}

uint32_t velmo_mixer_find_generator_by_handle(const velmo_mixer* mixer, const velmo_generator* handle)
{
    return velmo_find_by_handle(mixer->generators, handle);
}

velmo_generator* velmo_mixer_find_generator(velmo_mixer* mixer, const char* name)
{
    return velmo_find_element(mixer->generators, name);
}

velmo_result velmo_mixer_find_sfz_player(velmo_mixer* mixer, const char* generator, velmo_sfz_player** player)
{
    const velmo_generator* found = velmo_mixer_find_generator(mixer, generator);
    if (!found)
        return velmo_error_generatornotfound;
    if (found->generator_type != velmo_generator_type_sfz_player)
        return velmo_error_invalidforgeneratortype;
    *player = found->player;
    return velmo_success;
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
    if (!velmo_vector_append(&mixer->generators, generator))
    {
        velmo_generator_destroy(&generator);
        return velmo_error_outofmemory;
    }

    // The bus comes last: it undoes itself when it fails, so that it never has to be removed from a running mixer.
    const velmo_result result = velmo_mixer_add_generator_bus(mixer, mixer->generators.size - 1, false, false);
    if (result != velmo_success)
        velmo_vector_pop_back(&mixer->generators);
    return result;
}

velmo_result velmo_mixer_remove_generator(velmo_mixer* mixer, const char* name)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    const uint32_t position = velmo_mixer_find_generator_by_name(mixer, name);
    if (!position)
        return velmo_error_generatornotfound;

    const velmo_result result = velmo_mixer_remove_bus(mixer, velmo_mixer_find_generator_bus_by_name(mixer, name) - 1);
    velmo_mixer_midi_track_hook_generator_removal(mixer, position - 1);
    velmo_vector_erase(&mixer->generators, position - 1);
    for (velmo_bus& bus : mixer->buses)
        if (bus.kind == velmo_bus_kind_generator && bus.generator_index >= position)
            --bus.generator_index;
    return result;
}

velmo_result velmo_mixer_get_generator_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_get_element_name(mixer->generators, index, name);
}

velmo_result velmo_mixer_set_generator_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    if (!velmo_is_valid_name(name) || !velmo_is_valid_name(new_name))
        return velmo_error_invalidinput;
    if (velmo_mixer_is_bus_name_taken(mixer, new_name))
        return velmo_error_duplicate;
    velmo_generator* generator = velmo_mixer_find_generator(mixer, name);
    if (!generator)
        return velmo_error_generatornotfound;
    velmo_copy_name(generator->name, new_name);
    return velmo_success;
}

velmo_result velmo_mixer_set_generator_detached_state(velmo_mixer* mixer, const char* name, bool detached)
{
    velmo_generator* generator = velmo_mixer_find_generator(mixer, name);
    if (!generator)
        return velmo_error_generatornotfound;
    if (detached)
        generator->flags |= velmo_generator_flag_detached;
    else
        generator->flags &= ~velmo_generator_flag_detached;
    return velmo_success;
}

velmo_result velmo_mixer_get_generator_detached_state(velmo_mixer* mixer, const char* name, bool* detached)
{
    const velmo_generator* generator = velmo_mixer_find_generator(mixer, name);
    if (!generator)
        return velmo_error_generatornotfound;
    if (detached)
        *detached = velmo_generator_is_detached(generator);
    return velmo_success;
}
