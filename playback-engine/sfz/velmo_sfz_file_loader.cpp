#include "sfz/velmo_sfz_file_loader.h"

#include "mixer/velmo_mixer.h"
#include "sfz/velmo_sfz_parser.h"
#include "streaming/velmo_diagnostics.h"
#include "streaming/velmo_paths.h"
#include "streaming/velmo_reader.h"

namespace
{

velmo_result open_reader(velmo_mixer* mixer, const char* path, velmo_reader* reader)
{
    velmo_vector<char> buffer;
    velmo_vector_initialize(&buffer, &mixer->allocator);
    const char* resolved = velmo_mixer_resolve_path(mixer, path, &buffer);
    const velmo_result result =
        resolved ? velmo_mixer_construct_reader(mixer, resolved, &mixer->allocator, reader) : velmo_error_outofmemory;
    velmo_vector_destroy(&buffer);
    return result;
}

velmo_result read_text(const velmo_reader* reader, velmo_sfz_parser_error* error, velmo_vector<char>* text)
{
    const uint64_t size = velmo_reader_get_size(reader);
    if (size > velmo_sfz_max_text_size)
    {
        *error = {velmo_sfz_parser_error_definition_too_large, 1, 1};
        return velmo_error_invalidinput;
    }
    if (!velmo_vector_resize(text, static_cast<uint32_t>(size)))
        return velmo_error_outofmemory;
    return size == 0 || velmo_reader_read_exactly(reader, text->data, size) ? velmo_success : velmo_error_reading;
}

velmo_result read_and_parse(velmo_sfz_file* file, velmo_sfz_parser_error* error)
{
    velmo_reader reader;
    if (const velmo_result result = open_reader(file->mixer, file->path.data, &reader))
        return result;

    velmo_vector<char> text;
    velmo_vector_initialize(&text, &file->mixer->allocator);
    velmo_result result = read_text(&reader, error, &text);
    velmo_reader_destroy(&reader);
    if (result == velmo_success)
        result = velmo_sfz_parse({text.data, text.size}, file, error);
    velmo_vector_destroy(&text);
    return result;
}

} // namespace

velmo_result velmo_sfz_file_load(velmo_mixer* mixer, const char* path, velmo_sfz_parser_error* error,
                                 velmo_sfz_file** file)
{
    velmo_sfz_file* loaded = velmo_sfz_file_create(mixer, path);
    if (!loaded)
        return velmo_error_outofmemory;

    velmo_sfz_parser_error found;
    const velmo_result result = read_and_parse(loaded, &found);
    if (error)
        *error = found;
    if (found.type != velmo_sfz_parser_error_none)
        velmo_mixer_report_file_failure(mixer, result, "Failed to parse SFZ file ", path);

    if (result == velmo_success)
        *file = loaded;
    else
        velmo_sfz_file_release(loaded);
    return result;
}
