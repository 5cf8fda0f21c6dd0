#include "streaming/velmo_whole_file.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_diagnostics.h"
#include "streaming/velmo_paths.h"
#include "streaming/velmo_reader.h"

namespace
{

velmo_result read_all(const velmo_reader* reader, velmo_vector<char>* bytes)
{
    const uint64_t size = velmo_reader_get_size(reader);
    if (size == 0)
        return velmo_error_invalidinput;
    if (!velmo_vector_reserve(bytes, size))
        return velmo_error_outofmemory;
    bytes->size = static_cast<uint32_t>(size);
    return velmo_reader_read_exactly(reader, bytes->data, size) ? velmo_success : velmo_error_reading;
}

} // namespace

velmo_result velmo_whole_file_read(velmo_whole_file* file, velmo_mixer* mixer, const char* name, const char* kind)
{
    velmo_vector_initialize(&file->path_buffer, &mixer->allocator);
    velmo_vector_initialize(&file->bytes, &mixer->allocator);
    file->path = velmo_mixer_resolve_path(mixer, name, &file->path_buffer);
    if (!file->path)
        return velmo_error_outofmemory;

    const auto report = [&](velmo_result code, const char* verb)
    {
        velmo_mixer_invoke_diagnostics_callback(mixer, code, {verb, kind, "\"", file->path, "\"."});
        return code;
    };

    velmo_reader reader;
    if (const velmo_result result = velmo_mixer_construct_reader(mixer, file->path, &mixer->allocator, &reader))
        return report(result, "Failed to open ");
    const velmo_result result = read_all(&reader, &file->bytes);
    velmo_reader_destroy(&reader);
    if (result == velmo_error_invalidinput)
        return report(result, "Attempted to open empty ");
    return result == velmo_error_reading ? report(result, "Failed to read ") : result;
}

void velmo_whole_file_destroy(velmo_whole_file* file)
{
    velmo_vector_destroy(&file->path_buffer);
    velmo_vector_destroy(&file->bytes);
}
