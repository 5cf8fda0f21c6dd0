// Implements the functions of velmo.h for audio files, caches, decoders and effects. Nearly all of them only lock the
// mixer and call the internal function with a similar name.

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_cache_configuration.h"
#include "streaming/velmo_file_reader.h"
#include "streaming/velmo_paths.h"
#include "streaming/velmo_preload.h"
#include "streaming/velmo_registries.h"
#include "streaming/velmo_streaming.h"

void velmo_get_file_reader(velmo_data_reader_functions* reader)
{
    if (reader)
        *reader = velmo_file_reader_functions;
}

const char* velmo_get_base_path(velmo_mixer* mixer)
{
    return mixer ? velmo_mixer_get_base_path(mixer) : nullptr;
}

velmo_result velmo_configure_cache(velmo_mixer* mixer, uint32_t page_count, uint32_t page_size)
{
    return velmo_call_locked(mixer, velmo_mixer_configure_cache, page_count, page_size);
}

velmo_result velmo_get_cache_configuration(velmo_mixer* mixer, uint32_t* page_count, uint32_t* page_size)
{
    return velmo_call_locked(mixer, velmo_mixer_get_cache_configuration, page_count, page_size);
}

velmo_result velmo_configure_sample_cache(velmo_mixer* mixer, uint32_t page_count, uint32_t frames_per_page)
{
    return velmo_call_locked(mixer, velmo_mixer_configure_sample_cache, page_count, frames_per_page);
}

velmo_result velmo_get_sample_cache_configuration(velmo_mixer* mixer, uint32_t* page_count, uint32_t* frames_per_page)
{
    return velmo_call_locked(mixer, velmo_mixer_get_sample_cache_configuration, page_count, frames_per_page);
}

uint32_t velmo_get_audio_file_count(velmo_mixer* mixer)
{
    return mixer ? velmo_call_locked(mixer, velmo_mixer_get_audio_file_count) : 0;
}

const char* velmo_get_audio_file_name(velmo_mixer* mixer, uint32_t index)
{
    return mixer ? velmo_call_locked(mixer, velmo_mixer_get_audio_file_name, index) : nullptr;
}

velmo_result velmo_get_audio_file_length_in_seconds(velmo_mixer* mixer, const char* name, double* seconds)
{
    return velmo_call_locked(mixer, velmo_mixer_get_audio_file_length_in_seconds, name, seconds);
}

velmo_result velmo_analyze_audio_file(velmo_mixer* mixer, const char* name, bool detect_silence,
                                      velmo_progress_callback progress, void* user_data)
{
    return velmo_call_locked(mixer, velmo_mixer_analyze_audio_file, name, detect_silence, progress, user_data);
}

velmo_result velmo_remove_unreferenced_audio_files(velmo_mixer* mixer)
{
    return velmo_call_locked(mixer, velmo_mixer_remove_unreferenced_audio_files);
}

velmo_result velmo_preload_audio_file(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_preload_audio_file, name);
}

velmo_result velmo_unload_audio_file(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_unload_audio_file, name);
}

velmo_result velmo_preload_patches(velmo_mixer* mixer)
{
    return velmo_call_locked(mixer, velmo_mixer_preload_patches);
}

velmo_result velmo_preload_audio_file_section(velmo_mixer* mixer, const char* name, uint32_t start_frame,
                                              uint32_t flags, double seconds)
{
    if (!(flags & velmo_preload_flag_asynchronous))
        return velmo_call_locked(mixer, velmo_mixer_preload_audio_file_section, name, start_frame, flags, seconds);
    // velmo_call_locked can't be used here. It would unlock the mixer at the end, but with this flag, the called
    // function unlocks the mixer itself.
    velmo_mutex_lock(&mixer->mixer_lock);
    return velmo_mixer_preload_audio_file_section(mixer, name, start_frame, flags, seconds);
}

velmo_result velmo_unload_all_preloaded_audio_file_sections(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_unload_all_preloaded_audio_file_sections, name);
}

uint32_t velmo_get_preloaded_audio_file_cache_pages(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_preloaded_audio_file_cache_pages, name);
}

uint32_t velmo_get_preloaded_audio_file_sample_cache_pages(velmo_mixer* mixer, const char* name)
{
    return velmo_call_locked(mixer, velmo_mixer_get_preloaded_audio_file_sample_cache_pages, name);
}

velmo_result velmo_get_permanent_sample_cache_page_memory_usage(velmo_mixer* mixer, uint64_t* bytes)
{
    if (bytes)
        *bytes = velmo_call_locked(mixer, velmo_mixer_get_permanent_sample_cache_page_memory_usage);
    return velmo_success;
}

velmo_result velmo_register_custom_decoder(velmo_mixer* mixer, const velmo_decoder* decoder)
{
    return velmo_call_locked(mixer, velmo_mixer_register_custom_decoder, decoder);
}

uint32_t velmo_get_decoder_count(velmo_mixer* mixer)
{
    return mixer ? velmo_call_locked(mixer, velmo_mixer_get_decoder_count) : 0;
}

velmo_result velmo_get_decoder(velmo_mixer* mixer, uint32_t index, velmo_decoder* decoder)
{
    return velmo_call_locked(mixer, velmo_mixer_get_decoder, index, decoder);
}

velmo_result velmo_get_decoder_by_name(velmo_mixer* mixer, const char* name, velmo_decoder* decoder)
{
    return velmo_call_locked(mixer, velmo_mixer_get_decoder_by_name, name, decoder);
}

velmo_result velmo_register_custom_effect(velmo_mixer* mixer, const velmo_custom_effect* effect)
{
    return velmo_call_locked(mixer, velmo_mixer_register_custom_effect, effect);
}

uint32_t velmo_get_effect_count(velmo_mixer* mixer)
{
    return mixer ? velmo_call_locked(mixer, velmo_mixer_get_effect_count) : 0;
}

velmo_result velmo_get_effect_info(velmo_mixer* mixer, uint32_t index, velmo_effect_info* info)
{
    return velmo_call_locked(mixer, velmo_mixer_get_effect_info, index, info);
}

velmo_result velmo_get_effect_info_by_name(velmo_mixer* mixer, const char* name, velmo_effect_info* info)
{
    return velmo_call_locked(mixer, velmo_mixer_get_effect_info_by_name, name, info);
}
