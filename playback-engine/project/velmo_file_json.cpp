// Saves and loads the lists of audio files and MIDI files. Doesn't open any audio files.
#include "project/velmo_element_json.h"

#include "midi/velmo_midi_file.h"
#include "mixer/velmo_mixer.h"
#include "streaming/velmo_audio_file.h"
#include "streaming/velmo_audio_file_table.h"

#include <cmath>
#include <optional>

namespace
{

void velmo_audio_file_serialize(velmo_serializer* out, velmo_audio_file* file)
{
    // Puts two numbers per section into one flat array. They have no key because they are array
    // elements. Sections that start at 100 and 900 with lengths 50 and 20 become 100, 50, 900, 20.
    const auto write_silence = [out](const velmo_silent_section& silence)
    {
        velmo_serializer_append_int64(out, nullptr, silence.start_milliseconds);
        velmo_serializer_append_int64(out, nullptr, silence.length_milliseconds);
    };
    velmo_serializer_append_json_string(out, "filename", file->path);
    velmo_serializer_append_uuid(out, &file->uuid);
    // The length is saved so that loading can store it in `saved_length` without opening the audio
    // file.
    velmo_serializer_append_double(out, "length", velmo_audio_file_get_known_length(file));
    velmo_serializer_append_array(out, "silent_sections", file->silent_sections, write_silence);
}

velmo_result read_silences(const json_value* object, velmo_audio_file* file)
{
    // Holds the first number of a pair until the second one arrives. It is empty whenever the next
    // number is a start.
    std::optional<uint32_t> start;
    const auto read = [&](const json_value* element)
    {
        int64_t number = 0;
        // The number is checked as a 64-bit integer before the cast. Otherwise, -1 or 4294967296
        // would silently wrap to a different time.
        if (!velmo_serializer_json_value_to_int64(element, &number) || number < 0 || number > UINT32_MAX)
            return velmo_error_invalidinput;
        const auto milliseconds = static_cast<uint32_t>(number);
        // A section is only appended if a start is waiting. For 100, 50, the first call just
        // stores 100, and the second call appends a section with start 100 and length 50.
        if (start && !velmo_vector_append(&file->silent_sections, {*start, milliseconds}))
            return velmo_error_outofmemory;
        // Switches between the two states: a complete pair empties `start`, and a first number
        // fills it.
        start = start ? std::nullopt : std::optional(milliseconds);
        return velmo_success;
    };
    const velmo_result result = velmo_serializer_read_array(object, "silent_sections", velmo_presence::omittable, read);
    // If the array has an odd number of elements, a start without a length is left over, and the
    // input is refused. An earlier error takes precedence.
    return result == velmo_success && start ? velmo_error_invalidinput : result;
}

velmo_result read_audio_file(velmo_mixer* mixer, const json_value* object)
{
    // Refuse a path that occurs twice. The file would only be added once, so all later files would have wrong indices.
    const char* path = velmo_serializer_find_json_string(object, "filename");
    double length = 0;
    // The duplicate check must come before the file is added, because afterwards the path would
    // always be found.
    if (!velmo_serializer_find_json_double(object, "length", &length) || !std::isfinite(length) ||
        velmo_mixer_find_audio_file(mixer, path))
        return velmo_error_invalidinput;

    velmo_result result = velmo_success;
    // The position starts at 1, and 0 means failure, with the reason in `result`. The index in the
    // list is therefore `position - 1`.
    const uint32_t position = velmo_mixer_find_or_add_audio_file(mixer, path, &result, nullptr);
    if (!position)
        return result;
    // Being listed in the project doesn't count as a use of the file, so the reference from adding
    // it is given back. The file must stay in the list, because its members are filled in next.
    velmo_mixer_release_audio_file_reference(mixer, position - 1);

    velmo_audio_file* file = mixer->audio_files[position - 1];
    file->saved_length = length;
    result = read_silences(object, file);
    return result == velmo_success ? velmo_serializer_get_uuid(object, &file->uuid) : result;
}

void velmo_midi_file_serialize(velmo_serializer* out, velmo_midi_file* file)
{
    velmo_serializer_append_json_string(out, "filename", file->name.data);
    velmo_serializer_append_uuid(out, &file->uuid);
}

velmo_result read_midi_file(velmo_mixer* mixer, const json_value* object)
{
    velmo_midi_file* file = nullptr;
    // `file` is only set if loading succeeds, so the function must return before using it on
    // failure.
    if (const velmo_result result =
            velmo_mixer_load_midi_file(mixer, velmo_serializer_find_json_string(object, "filename"), &file))
        return result;
    return velmo_serializer_get_uuid(object, &file->uuid);
}

} // namespace

// velmo_mixer_serialize removes unreferenced audio files before this runs. The list must not
// change afterwards, because indices into it may already have been written.
void velmo_audio_file_array_serialize(velmo_serializer* out)
{
    velmo_object_array_serialize(out, "audio_files", out->mixer->audio_files, velmo_audio_file_serialize);
}

velmo_result velmo_audio_file_array_deserialize(velmo_mixer* mixer, const json_value* root)
{
    return velmo_serializer_read_array(root, "audio_files", velmo_presence::nullable,
                                       [mixer](const json_value* object) { return read_audio_file(mixer, object); });
}

void velmo_midi_file_array_serialize(velmo_serializer* out)
{
    velmo_object_array_serialize(out, "midi_files", out->mixer->midi_files, velmo_midi_file_serialize);
}

// Loads the files in the order of the array and stops at the first failure. The UUID is set on the
// file that was just loaded.
velmo_result velmo_midi_file_array_deserialize(velmo_mixer* mixer, const json_value* root)
{
    return velmo_serializer_read_array(root, "midi_files", velmo_presence::omittable,
                                       [mixer](const json_value* object) { return read_midi_file(mixer, object); });
}
