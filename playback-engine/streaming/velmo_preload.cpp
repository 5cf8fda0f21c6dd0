#include "streaming/velmo_preload.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "streaming/velmo_analysis.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_cache_configuration.h"
#include "streaming/velmo_decoder_context.h"
#include "streaming/velmo_file_access.h"
#include "streaming/velmo_sample_store.h"
#include "streaming/velmo_section_preload.h"
#include "streaming/velmo_streaming.h"

#include <utility>

namespace
{

constexpr uint32_t min_silence_milliseconds = 50;
constexpr double shortest_known_length = 1e-5;

velmo_result find_file(velmo_mixer* mixer, const char* name, velmo_audio_file** file)
{
    if (!name)
        return velmo_error_invalidinput;
    const uint32_t position = velmo_mixer_find_audio_file(mixer, name);
    if (position == 0)
        return velmo_error_filenotfound;
    *file = mixer->audio_files[position - 1];
    return velmo_success;
}

/// Finds the file with this name and passes it to `operation`. Returns the result of `operation`, or an error if the
/// mixer has no audio file with this name.
template <typename Operation>
auto with_file(velmo_mixer* mixer, const char* name, Operation operation)
{
    velmo_audio_file* file = nullptr;
    const velmo_result result = find_file(mixer, name, &file);
    return result == velmo_success ? operation(file) : static_cast<decltype(operation(file))>(result);
}

velmo_result velmo_audio_file_preload(velmo_audio_file* file)
{
    velmo_file_access access(file);
    if (file->whole_data)
        return velmo_success;

    velmo_reader reader;
    uint64_t size = 0;
    if (const velmo_result result = velmo_audio_file_construct_reader(file, &reader, &size))
        return velmo_file_access_fail(&access, result, velmo_audio_file_open_failure);
    uint8_t* data = velmo_allocate<uint8_t>(&file->mixer->allocator, size);
    const bool is_read = data && velmo_reader_read_exactly(&reader, data, size);
    velmo_reader_destroy(&reader);
    if (!is_read)
    {
        const velmo_result result = data ? velmo_error_reading : velmo_error_outofmemory;
        velmo_deallocate(&file->mixer->allocator, data);
        return velmo_file_access_fail(&access, result, velmo_audio_file_read_failure);
    }
    file->whole_data = data;
    file->whole_size = size;
    return velmo_success;
}

velmo_result velmo_audio_file_unload(velmo_audio_file* file)
{
    const velmo_file_access access(file);
    velmo_mixer_close_decoder(file->mixer, velmo_mixer_take_idle_decoder(file));
    velmo_deallocate(&file->mixer->allocator, std::exchange(file->whole_data, nullptr));
    file->whole_size = 0;
    return velmo_success;
}

velmo_result velmo_audio_file_get_length_in_seconds(velmo_audio_file* file, double* seconds)
{
    const velmo_result result =
        file->saved_length < shortest_known_length ? velmo_audio_file_find_facts(file) : velmo_success;
    *seconds = velmo_audio_file_get_known_length(file);
    return result;
}

velmo_result find_file_for_section(velmo_mixer* mixer, const char* name, uint32_t flags, double seconds,
                                   velmo_audio_file** file)
{
    if (!name || !(seconds >= 0.0))
        return velmo_error_invalidinput;
    if (const velmo_result result =
            velmo_mixer_ensure_caches_are_initialized(mixer, true, flags & velmo_preload_flag_samples))
        return result;
    if (!(flags & velmo_preload_flag_asynchronous) && velmo_mixer_is_busy_rendering(mixer))
        return velmo_error_forbidden;
    return find_file(mixer, name, file);
}

} // namespace

velmo_result velmo_audio_file_find_facts(velmo_audio_file* file)
{
    if (file->has_facts)
        return velmo_success;
    if (const velmo_result result = velmo_mixer_ensure_caches_are_initialized(file->mixer, true, false))
        return result;
    velmo_file_access access(file);
    return velmo_file_access_find_facts(&access);
}

velmo_result velmo_mixer_get_audio_file_length_in_seconds(velmo_mixer* mixer, const char* name, double* seconds)
{
    if (!seconds)
        return velmo_error_invalidinput;
    return with_file(mixer, name, [&](auto* file) { return velmo_audio_file_get_length_in_seconds(file, seconds); });
}

velmo_result velmo_mixer_analyze_audio_file(velmo_mixer* mixer, const char* name, bool detect_silence,
                                            velmo_progress_callback progress, void* user_data)
{
    if (name && velmo_mixer_is_running(mixer))
        return velmo_error_running;
    const auto analyze = [&](velmo_audio_file* file)
    { return velmo_audio_file_analyze(file, detect_silence, min_silence_milliseconds, progress, user_data); };
    return with_file(mixer, name, analyze);
}

velmo_result velmo_mixer_preload_audio_file(velmo_mixer* mixer, const char* name)
{
    return velmo_mixer_is_running(mixer) ? velmo_error_running : with_file(mixer, name, velmo_audio_file_preload);
}

velmo_result velmo_mixer_unload_audio_file(velmo_mixer* mixer, const char* name)
{
    return velmo_mixer_is_running(mixer) ? velmo_error_running : with_file(mixer, name, velmo_audio_file_unload);
}

velmo_result velmo_mixer_preload_patches(velmo_mixer* mixer)
{
    for (velmo_audio_file* file : mixer->audio_files)
        if (file->reference_count > file->segment_count)
            velmo_audio_file_preload(file);
    return velmo_success;
}

velmo_result velmo_mixer_preload_audio_file_section(velmo_mixer* mixer, const char* name, uint32_t start_frame,
                                                    uint32_t flags, double seconds)
{
    velmo_audio_file* file = nullptr;
    velmo_result result = find_file_for_section(mixer, name, flags, seconds, &file);
    if (file)
        ++file->busy_count;
    if (flags & velmo_preload_flag_asynchronous)
        velmo_mutex_unlock(&mixer->mixer_lock);
    if (file)
    {
        result = velmo_audio_file_preload_section(file, start_frame, flags, seconds);
        --file->busy_count;
    }
    return result;
}

velmo_result velmo_mixer_unload_all_preloaded_audio_file_sections(velmo_mixer* mixer, const char* name)
{
    velmo_audio_file* file = nullptr;
    const velmo_result result = find_file(mixer, name, &file);
    if (file)
        velmo_audio_file_unload_all_preloaded_pages(file);
    return result;
}

uint32_t velmo_mixer_get_preloaded_audio_file_cache_pages(velmo_mixer* mixer, const char* name)
{
    const velmo_lock_guard lock(&mixer->store->lock);
    return with_file(mixer, name, [](auto* file) { return file->preloaded_byte_pages.size; });
}

uint32_t velmo_mixer_get_preloaded_audio_file_sample_cache_pages(velmo_mixer* mixer, const char* name)
{
    const velmo_lock_guard lock(&mixer->store->lock);
    return with_file(mixer, name, [](auto* file) { return file->preloaded_page_count; });
}

uint64_t velmo_mixer_get_permanent_sample_cache_page_memory_usage(velmo_mixer* mixer)
{
    return mixer->store->preloaded_page_count * mixer->store->sample_cache.page_size;
}
