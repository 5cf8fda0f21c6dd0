#include "streaming/velmo_audio_file.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_sample_store.h"

#include <cstring>

namespace
{

void free_preloaded_pages(velmo_audio_file* file)
{
    const velmo_memory_functions* memory = &file->mixer->allocator;
    for (float* section : file->preloaded_sections)
        velmo_deallocate(memory, section);
    for (const velmo_preloaded_byte_page& page : file->preloaded_byte_pages)
        velmo_deallocate(memory, page.bytes);
    velmo_vector_clear(&file->preloaded_sections, true);
    velmo_vector_clear(&file->preloaded_byte_pages, true);
    file->mixer->store->preloaded_page_count -= file->preloaded_page_count;
    file->preloaded_page_count = 0;
}

} // namespace

velmo_result velmo_audio_file_create(velmo_mixer* mixer, const char* path, velmo_audio_file** created)
{
    if (!path || path[0] == '\0')
        return velmo_error_invalidinput;

    const velmo_memory_functions* memory = &mixer->allocator;
    const size_t path_size = std::strlen(path) + 1;
    auto* file = velmo_allocate_zeroed<velmo_audio_file>(memory);
    char* text = velmo_allocate<char>(memory, path_size);
    const velmo_result result = file && text ? velmo_mutex_initialize(&file->mutex, false) : velmo_error_outofmemory;
    if (result != velmo_success)
    {
        velmo_deallocate(memory, file);
        velmo_deallocate(memory, text);
        return result;
    }

    file->mixer = mixer;
    file->path = static_cast<char*>(std::memcpy(text, path, path_size));
    file->first_bad_page = velmo_no_page;
    velmo_vector_initialize(&file->silent_sections, memory);
    velmo_vector_initialize(&file->preloaded_sections, memory);
    velmo_vector_initialize(&file->preloaded_byte_pages, memory);
    *created = file;
    return velmo_success;
}

void velmo_audio_file_destroy(velmo_audio_file* file)
{
    const velmo_memory_functions* memory = &file->mixer->allocator;
    free_preloaded_pages(file);
    velmo_vector_destroy(&file->silent_sections);
    velmo_mutex_destroy(&file->mutex);
    velmo_deallocate(memory, file->whole_data);
    velmo_deallocate(memory, file->pages);
    velmo_deallocate(memory, file->path);
    velmo_deallocate(memory, file);
}

void velmo_audio_file_unload_all_preloaded_pages(velmo_audio_file* file)
{
    velmo_sample_store* store = file->mixer->store;
    const velmo_lock_guard lock(&store->lock);
    if (velmo_page_entry* pages = file->pages)
        for (uint32_t page = 0; page < file->page_count; ++page)
            if (velmo_sample_store_is_preloaded(store, pages[page]))
                pages[page] = nullptr;
    free_preloaded_pages(file);
}
