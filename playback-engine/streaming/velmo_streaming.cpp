#include "streaming/velmo_streaming.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_cache_configuration.h"
#include "streaming/velmo_decoder_context.h"
#include "streaming/velmo_file_reader.h"
#include "streaming/velmo_preloader_threadpool.h"
#include "streaming/velmo_sample_store.h"
#include "streaming/velmo_vorbis_decoder.h"
#include "streaming/velmo_wave_decoder.h"

#include <algorithm>
#include <string_view>

namespace
{

constexpr int32_t default_prefetch_pages = 256;
constexpr uint32_t default_idle_cache_milliseconds = 3 * 60 * 1000;

bool is_complete(const velmo_data_reader_functions& reader)
{
    return reader.create_instance && reader.open && reader.close && reader.read && reader.seek && reader.get_size &&
           reader.get_position && reader.free_instance;
}

bool store_base_path(velmo_vector<char>* stored, std::string_view path)
{
    if (path.ends_with('/') || path.ends_with('\\'))
        path.remove_suffix(1);
    if (path.empty())
        return true;
    if (!velmo_vector_append_range(stored, path.data(), static_cast<uint32_t>(path.size())))
        return false;
    std::ranges::replace(*stored, '\\', '/');
    return velmo_vector_append(stored, '\0') != nullptr;
}

} // namespace

velmo_result velmo_mixer_initialize_streaming(velmo_mixer* mixer, const velmo_data_reader_functions* reader,
                                              const char* base_path)
{
    if (reader && !is_complete(*reader))
        return velmo_error_invalidinput;
    mixer->data_reader = reader ? *reader : velmo_file_reader_functions;
    mixer->predictive_prefetching = default_prefetch_pages;
    mixer->idle_cache_milliseconds = default_idle_cache_milliseconds;

    velmo_vector_initialize(&mixer->base_path, &mixer->allocator);
    velmo_vector_initialize(&mixer->decoders, &mixer->allocator);
    velmo_vector_initialize(&mixer->audio_files, &mixer->allocator);
    if (!store_base_path(&mixer->base_path, base_path ? base_path : "") ||
        !velmo_vector_append(&mixer->decoders, velmo_wave_decoder) ||
        !velmo_vector_append(&mixer->decoders, velmo_vorbis_decoder) ||
        !HashTableCreate(&mixer->audio_file_paths, &mixer->allocator, 0, false))
        return velmo_error_outofmemory;
    HashTableUseStringKeys(&mixer->audio_file_paths);
    return velmo_sample_store_create(&mixer->allocator, &mixer->store);
}

void velmo_mixer_destroy_streaming(velmo_mixer* mixer)
{
    if (mixer->store)
        for (velmo_decoder_context* context : mixer->store->idle_decoders)
            velmo_mixer_close_decoder(mixer, context);
    for (velmo_audio_file* file : mixer->audio_files)
        velmo_audio_file_destroy(file);
    while (velmo_audio_file* file = mixer->retired_audio_files)
    {
        mixer->retired_audio_files = file->next_retired;
        velmo_audio_file_destroy(file);
    }
    velmo_sample_store_destroy(mixer->store, &mixer->allocator);
    mixer->store = nullptr;

    HashTableDestroy(&mixer->audio_file_paths);
    velmo_vector_destroy(&mixer->audio_files);
    velmo_vector_destroy(&mixer->decoders);
    velmo_vector_destroy(&mixer->base_path);
}

velmo_result velmo_mixer_start_streaming(velmo_mixer* mixer)
{
    velmo_mixer_empty_caches(mixer);
    return velmo_mixer_ensure_caches_are_initialized(mixer, true, false);
}

void velmo_mixer_finish_streaming_block(velmo_mixer* mixer)
{
    if (mixer->preloader_threadpool)
        velmo_preloader_threadpool_finish_block(mixer->preloader_threadpool, mixer->current_frames_per_buffer);
}
