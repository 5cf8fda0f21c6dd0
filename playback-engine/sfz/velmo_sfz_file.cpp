#include "sfz/velmo_sfz_file.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_paths.h"

#include <atomic>
#include <cstring>

namespace
{

bool append_text(velmo_vector<char>* text, std::string_view part)
{
    return velmo_vector_append_range(text, part.data(), static_cast<uint32_t>(part.size()));
}

bool append_terminated(velmo_vector<char>* text, std::string_view part)
{
    return append_text(text, part) && velmo_vector_append(text, '\0');
}

/// Returns the folder of a path, with the slash at its end. Returns an empty string if the path is only a file name.
std::string_view folder_of(std::string_view path)
{
    return path.substr(0, path.find_last_of("/\\") + 1);
}

} // namespace

velmo_sfz_file* velmo_sfz_file_create(velmo_mixer* mixer, const char* path)
{
    const velmo_memory_functions* memory = &mixer->allocator;
    auto* file = velmo_allocate_zeroed<velmo_sfz_file>(memory);
    if (!file)
        return nullptr;

    file->mixer = mixer;
    file->references = 1;
    velmo_vector_initialize(&file->path, memory);
    velmo_sfz_section_list_initialize(&file->sections, memory);
    velmo_vector_initialize(&file->sample_paths, memory);
    velmo_vector_initialize(&file->sample_starts, memory);
    if (append_terminated(&file->path, path))
        return file;
    velmo_sfz_file_release(file);
    return nullptr;
}

void velmo_sfz_file_retain(velmo_sfz_file* file)
{
    ++std::atomic_ref(file->references);
}

void velmo_sfz_file_release(velmo_sfz_file* file)
{
    if (--std::atomic_ref(file->references) > 0)
        return;
    velmo_vector_destroy(&file->path);
    velmo_sfz_section_list_destroy(&file->sections);
    velmo_vector_destroy(&file->sample_paths);
    velmo_vector_destroy(&file->sample_starts);
    velmo_deallocate(&file->mixer->allocator, file);
}

bool velmo_sfz_file_locate_sample(const velmo_sfz_file* file, std::string_view name, velmo_vector<char>* text)
{
    const uint32_t start = text->size;
    const std::string_view folder = name.starts_with('/') ? "" : folder_of(file->path.data);
    if (!append_text(text, folder) || !append_terminated(text, name))
        return false;

    velmo_vector<char> buffer;
    velmo_vector_initialize(&buffer, &file->mixer->allocator);
    const char* normalised = velmo_mixer_postprocess_path(text->data + start, &buffer);
    if (normalised)
    {
        // The normalised path is never longer than the original path, so there is enough room for it.
        const auto size = static_cast<uint32_t>(std::strlen(normalised) + 1);
        std::memmove(text->data + start, normalised, size);
        text->size = start + size;
    }
    velmo_vector_destroy(&buffer);
    return normalised != nullptr;
}

bool velmo_sfz_file_add_sample(velmo_sfz_file* file, std::string_view name)
{
    return velmo_vector_append(&file->sample_starts, file->sample_paths.size) &&
           velmo_sfz_file_locate_sample(file, name, &file->sample_paths);
}
