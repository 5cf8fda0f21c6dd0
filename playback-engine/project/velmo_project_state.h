// Saves and loads the whole content of a mixer, or a single event. The caller must hold the mixer lock. velmo_project.h
// lists the errors.
#pragma once

#include "runtime/velmo_vector.h"
#include "velmo_project.h"

#include <string_view>

velmo_result velmo_mixer_register_uuid_generator(velmo_mixer* mixer, velmo_uuid_generator generator, void* user_data);

/// These two functions write to `text`, which must be empty. They also add a terminator.
[[nodiscard]] velmo_result velmo_mixer_serialize(velmo_mixer* mixer, velmo_vector<char>* text, uint32_t flags);
[[nodiscard]] velmo_result velmo_mixer_serialize_single_event(velmo_mixer* mixer, const velmo_event* event,
                                                              velmo_vector<char>* text, uint32_t flags,
                                                              int32_t theme_index);

[[nodiscard]] velmo_result velmo_mixer_deserialize(velmo_mixer* mixer, std::string_view text);
[[nodiscard]] velmo_result velmo_mixer_deserialize_from_file(velmo_mixer* mixer, const char* path);
[[nodiscard]] velmo_result velmo_mixer_deserialize_single_event(velmo_mixer* mixer, std::string_view text,
                                                                int32_t theme_index, velmo_event* event);
