#include "sfz/velmo_sfz_patch.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "sfz/velmo_sfz_file_loader.h"
#include "sfz/velmo_sfz_patch_samples.h"

#include <cstring>
#include <utility>

namespace
{

void release_file(velmo_sfz_file** file)
{
    velmo_sfz_file_release(*file);
}

velmo_result find_or_load_file(velmo_sfz_patch* patch, const char* path, velmo_sfz_parser_error* error,
                               velmo_sfz_file** file)
{
    velmo_vector<velmo_sfz_file*>& files = patch->content.files;
    for (velmo_sfz_file* kept : files)
    {
        if (std::strcmp(kept->path.data, path) == 0)
        {
            *file = kept;
            return velmo_success;
        }
    }

    if (const velmo_result result = velmo_sfz_file_load(patch->mixer, path, error, file))
        return result;
    if (velmo_vector_append(&files, *file))
        return velmo_success;
    velmo_sfz_file_release(*file);
    return velmo_error_outofmemory;
}

bool append_file(velmo_sfz_patch_content* content, const velmo_sfz_file* file)
{
    velmo_vector<velmo_sfz_sample>& samples = content->samples;
    if (!velmo_vector_grow(&samples, uint64_t{samples.size} + file->sample_starts.size) ||
        !velmo_sfz_section_list_append_all(&content->sections, &file->sections, samples.size))
        return false;

    for (const uint32_t start : file->sample_starts)
        samples[samples.size++] = {file->sample_paths.data + start, velmo_sfz_no_audio_file};
    content->is_compiled = false;
    return true;
}

void mark_played_samples(velmo_sfz_patch_content* content, const velmo_sfz_region_table& table)
{
    for (velmo_sfz_sample& sample : content->samples)
        sample.is_played = false;
    for (const velmo_sfz_region& region : table.regions)
        content->samples[region.sample].is_played = true;
}

/// Marks the samples that the regions in `table` play. If the patch is in a player, it then refers only to the audio
/// files of these samples. If this fails, the patch keeps the samples of its current regions.
velmo_result update_samples(velmo_sfz_patch* patch, const velmo_sfz_region_table& table)
{
    mark_played_samples(&patch->content, table);
    const velmo_result result = patch->player ? velmo_sfz_patch_update_references(patch, nullptr) : velmo_success;
    if (result != velmo_success)
    {
        mark_played_samples(&patch->content, patch->content.regions);
        velmo_sfz_patch_release_unplayed_samples(patch);
    }
    return result;
}

} // namespace

velmo_sfz_patch* velmo_sfz_patch_create(velmo_mixer* mixer, uint32_t load_flags)
{
    const velmo_memory_functions* memory = &mixer->allocator;
    auto* patch = velmo_allocate_zeroed<velmo_sfz_patch>(memory);
    if (!patch)
        return nullptr;

    patch->mixer = mixer;
    velmo_vector_initialize(&patch->content.files, memory, release_file);
    velmo_vector_initialize(&patch->content.samples, memory);
    velmo_sfz_section_list_initialize(&patch->content.sections, memory);
    velmo_sfz_region_table_initialize(&patch->content.regions, memory);
    patch->content.load_flags = load_flags;
    velmo_sfz_patch_state_initialize(&patch->runtime);
    return patch;
}

void velmo_sfz_patch_destroy(velmo_sfz_patch* patch)
{
    if (!patch)
        return;
    if (patch->loader)
    {
        const velmo_lock_guard lock(&patch->mixer->mixer_lock);
        velmo_sfz_patch_release_samples(patch);
    }

    const velmo_memory_functions* memory = &patch->mixer->allocator;
    velmo_sfz_patch_content& content = patch->content;
    for (const velmo_sfz_sample& sample : content.samples)
        if (sample.owns_path)
            velmo_deallocate(memory, const_cast<char*>(sample.path));
    velmo_vector_destroy(&content.samples);
    velmo_sfz_region_table_destroy(&content.regions);
    velmo_sfz_section_list_destroy(&content.sections);
    velmo_vector_destroy(&content.files);
    velmo_deallocate(memory, patch);
}

velmo_result velmo_sfz_patch_import_file(velmo_sfz_patch* patch, const char* path, velmo_sfz_parser_error* error,
                                         uint32_t* first_section)
{
    if (error)
        *error = {};
    if (!path || !*path)
        return velmo_error_invalidinput;

    velmo_sfz_file* file = nullptr;
    if (const velmo_result result = find_or_load_file(patch, path, error, &file))
        return result;
    if (first_section)
        *first_section = patch->content.sections.sections.size;
    return append_file(&patch->content, file) ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_sfz_patch_add_sample(velmo_sfz_patch* patch, const char* path, uint32_t* sample)
{
    if (!path || !*path || !sample)
        return velmo_error_invalidinput;

    velmo_sfz_patch_content& content = patch->content;
    velmo_vector<char> text;
    velmo_vector_initialize(&text, &patch->mixer->allocator);
    if (!velmo_sfz_file_locate_sample(content.files[0], path, &text) ||
        !velmo_vector_append(&content.samples,
                             {.path = text.data, .audio_file = velmo_sfz_no_audio_file, .owns_path = true}))
    {
        velmo_vector_destroy(&text);
        return velmo_error_outofmemory;
    }
    *sample = content.samples.size - 1;
    return velmo_success;
}

velmo_result velmo_sfz_patch_update_internal_properties(velmo_sfz_patch* patch, bool close_voices)
{
    velmo_sfz_region_table table;
    velmo_sfz_region_table_initialize(&table, &patch->mixer->allocator);
    const velmo_result result = velmo_sfz_region_table_compile(&table, &patch->content.sections)
                                    ? update_samples(patch, table)
                                    : velmo_error_outofmemory;
    if (result == velmo_success)
    {
        std::swap(table, patch->content.regions);
        patch->content.is_compiled = true;
        if (close_voices && patch->player)
            velmo_sfz_player_close_patch_voices(patch->player, patch);
    }
    velmo_sfz_region_table_destroy(&table);
    return result;
}
