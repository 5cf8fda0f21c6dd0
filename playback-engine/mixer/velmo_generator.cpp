/*
 * Finds generators and reads or changes their names and their detached state. Functions that take
 * a generator's name share one lookup, which asserts that the mixer lock is held. The lookups by
 * name and by handle count positions from 1, whereas velmo_mixer_get_generator_name() takes an
 * index that starts at 0.
 */
#include "mixer/velmo_generator.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"

#include <cassert>

uint32_t velmo_mixer_get_generator_count(const velmo_mixer* mixer)
{
    return mixer->generators.size;
}

uint32_t velmo_mixer_find_generator_by_name(velmo_mixer* mixer, const char* name)
{
    assert(velmo_mutex_is_held(&mixer->mixer_lock));
    return velmo_find_by_name(mixer->generators, name);
}

uint32_t velmo_mixer_find_generator_by_handle(const velmo_mixer* mixer, const velmo_generator* handle)
{
    return velmo_find_by_handle(mixer->generators, handle);
}

velmo_generator* velmo_mixer_find_generator(velmo_mixer* mixer, const char* name)
{
    // Turns the position into an index, so 1 becomes 0. For an unknown name, 0 becomes -1 and the
    // result is null. Without the 64-bit type, the subtraction would wrap around to 4294967295.
    return velmo_vector_find_at(&mixer->generators, int64_t{velmo_mixer_find_generator_by_name(mixer, name)} - 1);
}

velmo_result velmo_mixer_find_sfz_player(velmo_mixer* mixer, const char* generator, velmo_sfz_player** player)
{
    const velmo_generator* found = velmo_mixer_find_generator(mixer, generator);
    if (!found)
        return velmo_error_generatornotfound;
    // The type is checked before the player is handed out. On an error, the caller's pointer stays
    // unchanged.
    if (found->generator_type != velmo_generator_type_sfz_player)
        return velmo_error_invalidforgeneratortype;
    *player = found->player;
    return velmo_success;
}

velmo_result velmo_mixer_get_generator_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_get_element_name(mixer->generators, index, name);
}

velmo_result velmo_mixer_set_generator_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    if (!velmo_is_valid_name(name) || !velmo_is_valid_name(new_name))
        return velmo_error_invalidinput;
    // Generators and buses share their names, so the new name must not belong to a bus. This
    // includes the generator's own bus: renaming "x" to "x" is a duplicate.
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
    // `detached` may be null if the caller only wants to know whether the generator exists.
    if (detached)
        *detached = velmo_generator_is_detached(generator);
    return velmo_success;
}
