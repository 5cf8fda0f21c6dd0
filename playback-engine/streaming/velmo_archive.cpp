#include "streaming/velmo_archive.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_diagnostics.h"
#include "streaming/velmo_section_reader.h"
#include "streaming/velmo_zip_reader.h"

#include <algorithm>
#include <atomic>
#include <cstring>

struct velmo_archive
{
    velmo_mixer* mixer;
    std::atomic<uint32_t> references;
    velmo_vector<char> path;
    velmo_zip_reader zip;
};

namespace
{

void replace_archive(velmo_mixer* mixer, velmo_archive* archive)
{
    {
        const velmo_lock_guard lock(&mixer->archive_lock);
        std::swap(mixer->archive, archive);
    }
    velmo_archive_release(archive);
}

velmo_result load(velmo_archive* archive, const char* path)
{
    velmo_mixer* mixer = archive->mixer;
    velmo_vector_initialize(&archive->path, &mixer->allocator);
    if (!velmo_vector_append_range(&archive->path, path, static_cast<uint32_t>(std::strlen(path) + 1)))
        return velmo_error_outofmemory;
    std::ranges::replace(archive->path, '\\', '/');

    velmo_reader reader;
    velmo_result result = velmo_mixer_open_file(mixer, archive->path.data, &mixer->allocator, &reader);
    const bool is_empty = result == velmo_success && velmo_reader_get_size(&reader) == 0;
    if (result == velmo_success)
        result = is_empty ? velmo_error_invalidinput
                          : velmo_zip_reader_initialize(&archive->zip, &reader, &mixer->allocator);
    velmo_reader_destroy(&reader);

    if (result != velmo_success)
        velmo_mixer_report_file_failure(mixer, result,
                                        is_empty ? "Attempted to open empty archive " : "Failed to open archive ",
                                        archive->path.data);
    return result;
}

} // namespace

velmo_result velmo_mixer_set_archive(velmo_mixer* mixer, const char* path)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (mixer->audio_files.size > 0 || mixer->midi_files.size > 0)
        return velmo_error_forbidden;

    // `path` may be a result of velmo_mixer_get_archive_path. This text belongs to the old archive. So don't free the
    // old archive before the new one has been loaded.
    velmo_archive* archive = nullptr;
    velmo_result result = velmo_success;
    if (path && *path)
    {
        archive = velmo_allocate_zeroed<velmo_archive>(&mixer->allocator);
        if (archive)
        {
            archive->mixer = mixer;
            archive->references = 1;
        }
        result = archive ? load(archive, path) : velmo_error_outofmemory;
    }
    replace_archive(mixer, result == velmo_success ? archive : nullptr);
    if (result != velmo_success)
        velmo_archive_release(archive);
    return result;
}

const char* velmo_mixer_get_archive_path(const velmo_mixer* mixer)
{
    return mixer->archive ? mixer->archive->path.data : nullptr;
}

void velmo_mixer_close_archive(velmo_mixer* mixer)
{
    replace_archive(mixer, nullptr);
}

velmo_archive* velmo_mixer_retain_archive(velmo_mixer* mixer)
{
    const velmo_lock_guard lock(&mixer->archive_lock);
    if (mixer->archive)
        ++mixer->archive->references;
    return mixer->archive;
}

void velmo_archive_release(velmo_archive* archive)
{
    if (!archive || --archive->references > 0)
        return;
    velmo_zip_reader_destroy(&archive->zip);
    velmo_vector_destroy(&archive->path);
    velmo_deallocate(&archive->mixer->allocator, archive);
}

velmo_result velmo_archive_open_entry(const velmo_archive* archive, const char* path,
                                      const velmo_memory_functions* memory, velmo_reader* reader)
{
    if (const velmo_result result = velmo_mixer_open_file(archive->mixer, archive->path.data, memory, reader))
        return result;
    uint64_t offset = 0;
    uint64_t size = 0;
    if (const velmo_result result =
            velmo_zip_reader_find_data_offset_for_file(&archive->zip, reader, path, &offset, &size))
    {
        velmo_reader_destroy(reader);
        return result;
    }
    return velmo_section_reader_wrap(reader, offset, size);
}
