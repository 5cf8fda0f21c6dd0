// Operations on an audio file by name: keeping it or sections of it in memory, and examining it. The caller holds the
// mixer lock. Each answers invalidinput for a null name and filenotfound for one that isn't in the file table.
#pragma once

#include "velmo.h"

struct velmo_audio_file;

/// Opens the file unless its rate and length are known.
[[nodiscard]] velmo_result velmo_audio_file_find_facts(velmo_audio_file* file);

[[nodiscard]] velmo_result velmo_mixer_get_audio_file_length_in_seconds(velmo_mixer* mixer, const char* name,
                                                                        double* seconds);
[[nodiscard]] velmo_result velmo_mixer_analyze_audio_file(velmo_mixer* mixer, const char* name, bool detect_silence,
                                                          velmo_progress_callback progress, void* user_data);

[[nodiscard]] velmo_result velmo_mixer_preload_audio_file(velmo_mixer* mixer, const char* name);
[[nodiscard]] velmo_result velmo_mixer_unload_audio_file(velmo_mixer* mixer, const char* name);
velmo_result velmo_mixer_preload_patches(velmo_mixer* mixer);

/// With `velmo_preload_flag_asynchronous` this releases the mixer lock, exactly once and whatever the result, before
/// it reads. The file cannot be removed meanwhile.
[[nodiscard]] velmo_result velmo_mixer_preload_audio_file_section(velmo_mixer* mixer, const char* name,
                                                                  uint32_t start_frame, uint32_t flags, double seconds);
[[nodiscard]] velmo_result velmo_mixer_unload_all_preloaded_audio_file_sections(velmo_mixer* mixer, const char* name);

/// The counts share their values with the two error codes.
uint32_t velmo_mixer_get_preloaded_audio_file_cache_pages(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_get_preloaded_audio_file_sample_cache_pages(velmo_mixer* mixer, const char* name);
/// In bytes. Constant time.
uint64_t velmo_mixer_get_permanent_sample_cache_page_memory_usage(velmo_mixer* mixer);
