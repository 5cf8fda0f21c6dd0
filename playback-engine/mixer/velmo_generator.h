// A generator is a source of sound. It has a name and its own bus. The SFZ player is the only kind of generator. The
// caller of these functions holds the mixer lock. velmo.h lists the errors.
#pragma once

#include "runtime/velmo_uuid.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_sfz_player;

enum velmo_generator_type : uint8_t
{
    velmo_generator_type_sfz_player = 1
};

inline constexpr uint32_t velmo_generator_flag_detached = 1;

struct velmo_generator
{
    velmo_generator_type generator_type;
    uint32_t flags;
    char name[velmo_name_capacity];
    velmo_sfz_player* player; ///< Owned. Its address never changes, even if this structure is moved in memory.
    velmo_uuid uuid;
};

inline bool velmo_generator_is_detached(const velmo_generator* generator)
{
    return (generator->flags & velmo_generator_flag_detached) != 0;
}

uint32_t velmo_mixer_get_generator_count(const velmo_mixer* mixer);
/// These two functions return the position in `generators`, counted from 1, or 0 if the generator doesn't exist.
uint32_t velmo_mixer_find_generator_by_name(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_find_generator_by_handle(const velmo_mixer* mixer, const velmo_generator* handle);
/// Returns null if the generator doesn't exist. The pointer is valid until a generator is added or removed.
velmo_generator* velmo_mixer_find_generator(velmo_mixer* mixer, const char* name);
/// Errors: velmo_error_generatornotfound, velmo_error_invalidforgeneratortype.
[[nodiscard]] velmo_result velmo_mixer_find_sfz_player(velmo_mixer* mixer, const char* generator,
                                                       velmo_sfz_player** player);

[[nodiscard]] velmo_result velmo_mixer_get_generator_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_mixer_set_generator_name(velmo_mixer* mixer, const char* name, const char* new_name);
[[nodiscard]] velmo_result velmo_mixer_set_generator_detached_state(velmo_mixer* mixer, const char* name,
                                                                    bool detached);
[[nodiscard]] velmo_result velmo_mixer_get_generator_detached_state(velmo_mixer* mixer, const char* name,
                                                                    bool* detached);
