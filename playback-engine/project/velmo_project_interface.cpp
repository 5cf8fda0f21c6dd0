/*
 * Lets a program save and load whole projects or single events as JSON, and set the archive of a
 * mixer. The functions lock the mixer and leave the work to functions that expect the lock to be
 * held. Both saving functions go through `serialize`, which writes to a buffer of the mixer, so
 * the returned text belongs to the mixer and is overwritten by the next save. The loading
 * functions refuse an empty text or path before they take the lock.
 */
#include "velmo_project.h"

#include "mixer/velmo_mixer.h"
#include "project/velmo_project_state.h"
#include "runtime/velmo_utilities.h"
#include "streaming/velmo_archive.h"

namespace
{

// The buffer gets at least this capacity before writing starts, and it can grow beyond it.
constexpr uint32_t reserved_characters = 8192;

/// Calls `write(velmo_vector<char>*)` with the text buffer of the mixer. Returns the text, or null on failure.
template <typename Write>
const char* serialize(velmo_mixer* mixer, velmo_result* result, uint32_t* length, Write write)
{
    // Both outputs are set before the mixer is checked. If it is null, the caller still gets a
    // length of 0 and an error.
    velmo_store_if_not_null(length, 0u);
    velmo_store_if_not_null(result, velmo_error_badhandle);
    if (!mixer)
        return nullptr;

    // The lock must cover the clearing and the writing, because all saves of this mixer share one
    // buffer. It is released on return, so the program must copy the text before another save of
    // the same mixer.
    const velmo_lock_guard lock(&mixer->mixer_lock);
    velmo_vector<char>* text = &mixer->serialization_buffer;
    velmo_vector_clear(text);
    const velmo_result outcome =
        velmo_vector_reserve(text, reserved_characters) ? write(text) : velmo_error_outofmemory;
    velmo_store_if_not_null(result, outcome);
    if (outcome != velmo_success)
        return nullptr;
    // The size of the buffer includes the null character at the end, but the length doesn't. A
    // size of 1201 gives a length of 1200.
    velmo_store_if_not_null(length, text->size - 1);
    return text->data;
}

bool is_empty(const char* text)
{
    return !text || !*text;
}

// A length of 0 means that the text ends at its first null character. The text must not be null in
// this case, so the callers check is_empty first.
std::string_view view(const char* text, uint32_t length)
{
    return length > 0 ? std::string_view(text, length) : text;
}

} // namespace

velmo_result velmo_register_uuid_generator(velmo_mixer* mixer, velmo_uuid_generator generator, void* user_data)
{
    return velmo_call_locked(mixer, velmo_mixer_register_uuid_generator, generator, user_data);
}

const char* velmo_serialize(velmo_mixer* mixer, velmo_result* result, uint32_t flags, uint32_t* length)
{
    return serialize(mixer, result, length,
                     [&](velmo_vector<char>* text) { return velmo_mixer_serialize(mixer, text, flags); });
}

// The last parameter has no name because its value has no effect.
velmo_result velmo_deserialize(velmo_mixer* mixer, const char* text, uint32_t length, uint32_t)
{
    return is_empty(text) ? velmo_error_invalidinput
                          : velmo_call_locked(mixer, velmo_mixer_deserialize, view(text, length));
}

velmo_result velmo_deserialize_from_file(velmo_mixer* mixer, const char* path, uint32_t)
{
    return is_empty(path) ? velmo_error_invalidinput
                          : velmo_call_locked(mixer, velmo_mixer_deserialize_from_file, path);
}

const char* velmo_serialize_single_event(velmo_mixer* mixer, const velmo_event* event, velmo_result* result,
                                         uint32_t flags, int32_t theme_index, uint32_t* length)
{
    return serialize(mixer, result, length,
                     [&](velmo_vector<char>* text)
                     { return velmo_mixer_serialize_single_event(mixer, event, text, flags, theme_index); });
}

velmo_result velmo_deserialize_single_event(velmo_mixer* mixer, const char* text, uint32_t length, uint32_t,
                                            int32_t theme_index, velmo_event* event)
{
    return is_empty(text)
               ? velmo_error_invalidinput
               : velmo_call_locked(mixer, velmo_mixer_deserialize_single_event, view(text, length), theme_index, event);
}

velmo_result velmo_set_archive(velmo_mixer* mixer, const char* path)
{
    return velmo_call_locked(mixer, velmo_mixer_set_archive, path);
}

const char* velmo_get_archive_path(velmo_mixer* mixer)
{
    return velmo_get_locked(mixer, velmo_mixer_get_archive_path);
}
