#include "streaming/velmo_reader.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_archive.h"

velmo_result velmo_mixer_construct_reader(velmo_mixer* mixer, const char* path, const velmo_memory_functions* memory,
                                          velmo_reader* reader)
{
    velmo_archive* archive = velmo_mixer_retain_archive(mixer);
    if (!archive)
        return velmo_mixer_open_file(mixer, path, memory, reader);
    const velmo_result result = velmo_archive_open_entry(archive, path, memory, reader);
    velmo_archive_release(archive);
    return result;
}

velmo_result velmo_mixer_open_file(velmo_mixer* mixer, const char* path, const velmo_memory_functions* memory,
                                   velmo_reader* reader)
{
    const velmo_data_reader_functions* functions = &mixer->data_reader;
    *reader = {functions, functions->create_instance(memory, functions->user_data), memory};
    if (!reader->instance)
        return velmo_error_outofmemory;
    if (functions->open(reader->instance, path))
        return velmo_success;
    velmo_reader_destroy(reader);
    return velmo_error_filenotfound;
}

void velmo_reader_destroy(velmo_reader* reader)
{
    if (reader->instance)
        reader->functions->free_instance(reader->instance, reader->memory);
    *reader = {};
}

bool velmo_reader_read_exactly(const velmo_reader* reader, void* buffer, uint64_t size)
{
    const auto wanted = static_cast<int64_t>(size);
    return size == 0 || reader->functions->read(reader->instance, buffer, wanted, true) == wanted;
}

bool velmo_reader_read_at(const velmo_reader* reader, uint64_t position, void* buffer, uint64_t size)
{
    return reader->functions->seek(reader->instance, position) && velmo_reader_read_exactly(reader, buffer, size);
}

uint64_t velmo_reader_get_size(const velmo_reader* reader)
{
    return reader->functions->get_size(reader->instance);
}
