// Sets the sizes of the mixer's two caches: the byte cache contains parts of encoded files, and the sample cache
// contains decoded frames. The number of pages can be changed while voices are playing. The size of a page can only be
// changed while the mixer has no audio files.
//
// The caller of these functions must hold the mixer lock.
#pragma once

#include "velmo_result.h"

#include <cstdint>

struct velmo_mixer;

[[nodiscard]] velmo_result velmo_mixer_configure_cache(velmo_mixer* mixer, uint32_t page_count, uint32_t page_size);
[[nodiscard]] velmo_result velmo_mixer_configure_sample_cache(velmo_mixer* mixer, uint32_t page_count,
                                                              uint32_t frames_per_page);

/// These two functions return the sizes in the output parameters, which may be null. The sizes are 0 if the cache
/// hasn't been configured yet.
velmo_result velmo_mixer_get_cache_configuration(const velmo_mixer* mixer, uint32_t* page_count, uint32_t* page_size);
velmo_result velmo_mixer_get_sample_cache_configuration(const velmo_mixer* mixer, uint32_t* page_count,
                                                        uint32_t* frames_per_page);

/// `want_byte_cache` and `want_sample_cache` select the caches. If a selected cache hasn't been configured yet, sets it
/// to its default size.
[[nodiscard]] velmo_result velmo_mixer_ensure_caches_are_initialized(velmo_mixer* mixer, bool want_byte_cache,
                                                                     bool want_sample_cache);

/// Removes all pages from both caches. Preloaded pages stay in memory, because they aren't in the caches.
void velmo_mixer_empty_caches(velmo_mixer* mixer);
