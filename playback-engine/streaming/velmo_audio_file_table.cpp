#include "streaming/velmo_audio_file_table.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_cache_configuration.h"
#include "streaming/velmo_decoder_context.h"
#include "streaming/velmo_preloader_threadpool.h"
#include "streaming/velmo_sample_store.h"

#include <algorithm>
#include <cassert>
#include <utility>

namespace
{

velmo_audio_file* find(velmo_mixer* mixer, const char* path)
{
    assert(velmo_mutex_is_held(&mixer->mixer_lock));
    return path ? static_cast<velmo_audio_file*>(HashTableGet(&mixer->audio_file_paths, path)) : nullptr;
}

velmo_result add(velmo_mixer* mixer, const char* path, velmo_audio_file** added)
{
    velmo_audio_file* file = nullptr;
    if (const velmo_result result = velmo_audio_file_create(mixer, path, &file))
        return result;
    file->index = mixer->audio_files.size;
    if (!velmo_vector_append(&mixer->audio_files, file) ||
        HashTablePut(&mixer->audio_file_paths, file->path, file) != 0)
    {
        velmo_vector_erase(&mixer->audio_files, file->index);
        velmo_audio_file_destroy(file);
        return velmo_error_outofmemory;
    }
    *added = file;
    return velmo_success;
}

bool is_being_removed(const velmo_audio_file* file)
{
    return file->is_being_removed;
}

/// Sets `is_being_removed` for at most `max_count` files that have no references and aren't in use. Gives the other
/// files the indices that they will have after the removal. Returns how many files will be left.
uint32_t mark_removable_files(velmo_mixer* mixer, uint32_t max_count)
{
    uint32_t remaining = 0;
    uint32_t marked = 0;
    for (velmo_audio_file* file : mixer->audio_files)
    {
        file->is_being_removed =
            marked < max_count && file->reference_count == 0 && file->open_count == 0 && file->busy_count == 0;
        if (file->is_being_removed)
            ++marked;
        else
            file->index = remaining++;
    }
    return remaining;
}

void velmo_mixer_update_audio_file_indices_after_removal(velmo_mixer* mixer)
{
    mixer->hooks->on_audio_file_removal(mixer);
}

void forget_marked_files(velmo_mixer* mixer)
{
    velmo_mixer_close_unused_decoders(mixer);
    const velmo_lock_guard lock(&mixer->store->lock);
    velmo_sample_store_drop_byte_pages(mixer->store, is_being_removed);
    velmo_sample_store_drop_sample_pages(mixer->store, is_being_removed);
}

void note_removal(const velmo_mixer* mixer)
{
    if (mixer->audio_files.size == 0 && mixer->preloader_threadpool)
        velmo_preloader_threadpool_note_empty_table(mixer->preloader_threadpool);
}

void retire_last_file(velmo_mixer* mixer)
{
    velmo_audio_file* file = *velmo_vector_back(&mixer->audio_files);
    HashTableRemove(&mixer->audio_file_paths, file->path);
    velmo_vector_pop_back(&mixer->audio_files);
    file->next_retired = std::exchange(mixer->retired_audio_files, file);
}

void free_retired_files(velmo_mixer* mixer)
{
    if (!mixer->retired_audio_files)
        return;
    if (mixer->preloader_threadpool)
        velmo_preloader_threadpool_forget_closed_files(mixer->preloader_threadpool);
    for (velmo_audio_file* file = mixer->retired_audio_files; file; file = file->next_retired)
        file->is_being_removed = file->busy_count == 0;

    forget_marked_files(mixer);
    for (velmo_audio_file** link = &mixer->retired_audio_files; *link;)
    {
        if ((*link)->is_being_removed)
            velmo_audio_file_destroy(std::exchange(*link, (*link)->next_retired));
        else
            link = &(*link)->next_retired;
    }
}

} // namespace

uint32_t velmo_mixer_find_audio_file(velmo_mixer* mixer, const char* path)
{
    const velmo_audio_file* file = find(mixer, path);
    return file ? file->index + 1 : 0;
}

uint32_t velmo_mixer_find_or_add_audio_file(velmo_mixer* mixer, const char* path, velmo_result* error, bool* added)
{
    velmo_audio_file* file = find(mixer, path);
    const bool is_new = !file;
    const velmo_result result = is_new ? add(mixer, path, &file) : velmo_success;
    if (error)
        *error = result;
    if (added)
        *added = is_new && file;
    if (!file)
        return 0;
    ++file->reference_count;
    return file->index + 1;
}

void velmo_mixer_release_audio_file_reference(velmo_mixer* mixer, uint32_t index)
{
    --mixer->audio_files[index]->reference_count;
}

uint32_t velmo_mixer_get_audio_file_count(const velmo_mixer* mixer)
{
    return mixer->audio_files.size;
}

velmo_audio_file* velmo_mixer_get_audio_file(const velmo_mixer* mixer, uint32_t index)
{
    return index < mixer->audio_files.size ? mixer->audio_files[index] : nullptr;
}

const char* velmo_mixer_get_audio_file_name(const velmo_mixer* mixer, uint32_t index)
{
    const velmo_audio_file* file = velmo_mixer_get_audio_file(mixer, index);
    return file ? file->path : nullptr;
}

velmo_result velmo_mixer_remove_unreferenced_audio_files(velmo_mixer* mixer)
{
    return velmo_mixer_remove_some_unreferenced_audio_files(mixer, UINT32_MAX);
}

velmo_result velmo_mixer_remove_some_unreferenced_audio_files(velmo_mixer* mixer, uint32_t max_count)
{
    free_retired_files(mixer);
    // Drop the requests for files that no voice is playing, because these files may be removed below. Voices can't open
    // them again in the meantime, because this thread holds the mixer lock.
    if (mixer->preloader_threadpool)
        velmo_preloader_threadpool_forget_closed_files(mixer->preloader_threadpool);
    const uint32_t remaining = mark_removable_files(mixer, max_count);
    if (remaining == mixer->audio_files.size)
        return velmo_success;

    velmo_mixer_update_audio_file_indices_after_removal(mixer);
    forget_marked_files(mixer);
    for (velmo_audio_file* file : mixer->audio_files)
    {
        if (!file->is_being_removed)
        {
            mixer->audio_files[file->index] = file;
            continue;
        }
        HashTableRemove(&mixer->audio_file_paths, file->path);
        velmo_audio_file_destroy(file);
    }
    velmo_vector_erase(&mixer->audio_files, remaining, mixer->audio_files.size - remaining);
    note_removal(mixer);
    return velmo_success;
}

bool velmo_mixer_has_unreferenced_audio_files(const velmo_mixer* mixer)
{
    return std::ranges::any_of(mixer->audio_files, [](const auto* file) { return file->reference_count == 0; });
}

void velmo_mixer_remove_audio_file_from_table(velmo_mixer* mixer, velmo_audio_file* file)
{
    if (file->index + 1 != mixer->audio_files.size)
        return;
    retire_last_file(mixer);
    free_retired_files(mixer);
}

void velmo_mixer_remove_all_audio_files(velmo_mixer* mixer)
{
    while (mixer->audio_files.size > 0)
        retire_last_file(mixer);
    free_retired_files(mixer);
    velmo_mixer_empty_caches(mixer);
    note_removal(mixer);
}

bool velmo_mixer_has_audio_files(velmo_mixer* mixer)
{
    free_retired_files(mixer);
    return mixer->audio_files.size > 0 || mixer->retired_audio_files;
}

uint32_t velmo_mixer_get_audio_file_index_after_removal(const velmo_mixer* mixer, uint32_t index)
{
    return mixer->audio_files[index]->index;
}
