/*
 * Turns the contents of a mixer into a JSON text and back, either for a whole project or for a
 * single event. Saving runs a table of writers on one serializer, and loading parses the text and
 * runs a table of readers on its root. The readers add to the mixer and depend on what earlier
 * readers have added, so the mixer is cleared first, and again if loading fails. A whole project
 * can only be saved or loaded while the mixer isn't running.
 */
#include "project/velmo_project_state.h"

#include "midi/velmo_midi_file.h"
#include "mixer/velmo_mixer.h"
#include "playback/velmo_lifecycle.h"
#include "project/velmo_element_json.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_diagnostics.h"
#include "streaming/velmo_whole_file.h"

namespace
{

// Adapts the function to the signature in `writers`, because it takes the list of options as an
// extra argument.
void write_options(velmo_serializer* out)
{
    velmo_transition_option_array_serialize(out, out->mixer->transition_options);
}

// Adapts the function to the signature in `readers` in the same way. The third argument is left at
// its default value.
velmo_result read_options(velmo_mixer* mixer, const json_value* root)
{
    return velmo_transition_option_array_deserialize(mixer, root, {});
}

// This order only determines the order of the members in the text. It can differ from the order of
// the readers, because each reader finds its member by its key.
constexpr void (*writers[])(velmo_serializer*) = {
    velmo_transition_preset_array_serialize,
    velmo_audio_file_array_serialize,
    velmo_midi_file_array_serialize,
    velmo_generator_array_serialize,
    velmo_theme_array_serialize,
    velmo_bus_array_serialize,
    write_options,
    velmo_track_group_array_serialize,
    velmo_action_preset_array_serialize,
};

/// The order is important: an element must be loaded before other elements refer to it.
constexpr velmo_result (*readers[])(velmo_mixer*, const json_value*) = {
    velmo_bus_array_deserialize,
    velmo_serializer_parse_transition_presets,
    read_options,
    velmo_audio_file_array_deserialize,
    velmo_midi_file_array_deserialize,
    velmo_generator_array_deserialize,
    velmo_theme_array_deserialize,
    velmo_bus_slot_array_deserialize,
    velmo_track_group_array_deserialize,
    velmo_action_preset_array_deserialize,
};

// With indices, references don't need UUIDs. Without them, a UUID generator must have been
// registered, or saving is refused.
bool can_write(const velmo_mixer* mixer, uint32_t flags)
{
    return (flags & velmo_serialization_flag_indices) || mixer->uuid_generator;
}

/// Writes a JSON object, and a null character after it. `write(velmo_serializer*)` writes the members of the object.
template <typename Write>
velmo_result write_text(velmo_serializer out, Write write)
{
    // The root object has no key, because it isn't a member of another object.
    velmo_serializer_append_object(&out, nullptr, [&] { write(&out); });
    velmo_serializer_append_string(&out, {"", 1});
    return out.result;
}

void write_project(velmo_serializer* out)
{
    velmo_serializer_append_int64(out, "abi_version", out->mixer->abi_version);
    for (const auto write : writers)
        write(out);
}

// json_parse_ex passes its user data as the first argument. read_text supplies the allocator of
// the mixer there, so the cast has to match that type.
void* velmo_json_allocator(void* memory, size_t size)
{
    return velmo_allocate<char>(static_cast<const velmo_memory_functions*>(memory), size);
}

/// Parses a JSON text, and calls `read(const json_value*)` with its root.
template <typename Read>
velmo_result read_text(velmo_mixer* mixer, std::string_view text, Read read)
{
    json_parse_result outcome;
    // The parser places the whole tree in a single block that starts at `root`. This is why one
    // deallocation below is enough to free it.
    json_value* root =
        json_parse_ex(text.data(), text.size(), json_decode_escapes, velmo_json_allocator, &mixer->allocator, &outcome);
    // Running out of memory is reported separately, so that a valid text isn't mistaken for a
    // malformed one.
    if (!root)
        return outcome.error == json_error_allocation ? velmo_error_outofmemory : velmo_error_invalidinput;
    const velmo_result result = read(root);
    // The tree is freed as soon as `read` returns, so `read` must not keep pointers to its strings
    // or values.
    velmo_deallocate(&mixer->allocator, root);
    return result;
}

velmo_result read_project(velmo_mixer* mixer, const json_value* root)
{
    // There must be a version number, but its value doesn't matter.
    if (int64_t version = 0; !velmo_serializer_find_json_integer(root, "abi_version", &version))
        return velmo_error_invalidinput;
    // Stops at the first error, with the elements read so far still in the mixer. The caller has
    // to clear them. The buses have two entries in the table, because their slots are only read
    // after the generators and themes.
    for (const auto read : readers)
        if (const velmo_result result = read(mixer, root))
            return result;
    return velmo_success;
}

bool is_beyond_themes(const velmo_mixer* mixer, int32_t theme_index)
{
    // The comparison uses 64 bits, so a negative index isn't converted to a large unsigned number.
    // With 3 themes, -1 and 2 pass, and 3 is beyond the end.
    return theme_index >= int64_t{mixer->themes.size};
}

} // namespace

velmo_result velmo_mixer_register_uuid_generator(velmo_mixer* mixer, velmo_uuid_generator generator, void* user_data)
{
    mixer->uuid_generator = generator;
    mixer->uuid_user_data = user_data;
    return velmo_success;
}

velmo_result velmo_mixer_serialize(velmo_mixer* mixer, velmo_vector<char>* text, uint32_t flags)
{
    if (!can_write(mixer, flags))
        return velmo_error_forbidden;
    // Unreferenced files must be removed before writing starts. Removing them later would shift
    // the indices of the files behind them. The MIDI files follow only after the check that the
    // mixer isn't running.
    velmo_mixer_remove_unreferenced_audio_files(mixer);
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    velmo_mixer_remove_unreferenced_midi_files(mixer);
    return write_text({mixer, text, flags}, write_project);
}

velmo_result velmo_mixer_serialize_single_event(velmo_mixer* mixer, const velmo_event* event, velmo_vector<char>* text,
                                                uint32_t flags, int32_t theme_index)
{
    if (!can_write(mixer, flags))
        return velmo_error_forbidden;
    // A negative index is accepted and stands for no previous theme.
    if (is_beyond_themes(mixer, theme_index))
        return velmo_error_themenotfound;
    if (!event)
        return velmo_error_invalidinput;
    return write_text({mixer, text, flags},
                      [&](velmo_serializer* out) { velmo_event_serialize(out, *event, theme_index); });
}

velmo_result velmo_mixer_deserialize(velmo_mixer* mixer, std::string_view text)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    // This only runs once the text has been parsed completely. The mixer must be empty before the
    // readers start, because they append to its lists.
    const auto replace = [mixer](const json_value* root)
    {
        const velmo_result result = velmo_mixer_clear(mixer, false);
        return result == velmo_success ? read_project(mixer, root) : result;
    };
    const velmo_result result = read_text(mixer, text, replace);
    // After a failure, the mixer is cleared, even if the text couldn't be parsed at all. So a
    // half-loaded project never remains, but the previous one is lost too. The result of clearing
    // is ignored in order to return the original error.
    if (result != velmo_success)
        static_cast<void>(velmo_mixer_clear(mixer, true));
    return result;
}

velmo_result velmo_mixer_deserialize_from_file(velmo_mixer* mixer, const char* path)
{
    // Check this before the file is read. Otherwise, a running mixer would have to wait for the disk, because the
    // caller holds the mixer lock.
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;

    velmo_whole_file file;
    velmo_result result = velmo_whole_file_read(&file, mixer, path, "project file ");
    if (result == velmo_success)
    {
        // If the first byte is a null character, the file is refused without calling
        // velmo_mixer_deserialize, so the mixer keeps its contents.
        result = file.bytes[0] != '\0' ? velmo_mixer_deserialize(mixer, {file.bytes.data, file.bytes.size})
                                       : velmo_error_invalidinput;
        // The message uses the path stored in `file`, so it has to be reported before `file` is
        // destroyed.
        if (result != velmo_success)
            velmo_mixer_report_file_failure(mixer, result, "Failed to parse project file ", file.path);
    }
    // This is reached after a failed read as well, so the early return above must stay in front of
    // the declaration of `file`.
    velmo_whole_file_destroy(&file);
    return result;
}

velmo_result velmo_mixer_deserialize_single_event(velmo_mixer* mixer, std::string_view text, int32_t theme_index,
                                                  velmo_event* event)
{
    if (is_beyond_themes(mixer, theme_index))
        return velmo_error_themenotfound;
    if (!event)
        return velmo_error_invalidinput;
    // The event is parsed into a local variable, so the event of the caller stays unchanged if the
    // text is invalid.
    velmo_event parsed;
    const velmo_result result = read_text(mixer, text,
                                          [&](const json_value* root)
                                          { return velmo_serializer_parse_event(mixer, root, theme_index, &parsed); });
    if (result == velmo_success)
        *event = parsed;
    return result;
}
