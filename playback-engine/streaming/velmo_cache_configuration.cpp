#include "streaming/velmo_cache_configuration.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_sample_store.h"

#include <bit>
#include <utility>

namespace
{

constexpr uint32_t min_page_count = 4;
constexpr uint32_t min_page_size = 256;
constexpr uint32_t min_frames_per_page = 128;
constexpr uint32_t default_page_count = 128;
constexpr uint32_t default_page_size = 4096;

bool every_file(const velmo_audio_file*)
{
    return true;
}

uint64_t hash_page_key(const void* opaque)
{
    const auto* key = static_cast<const velmo_page_key*>(opaque);
    return pointerHashFunction(key->file) * 0x9E3779B1 + key->page;
}

int compare_page_keys(const void* first, const void* second)
{
    return *static_cast<const velmo_page_key*>(first) != *static_cast<const velmo_page_key*>(second);
}

bool is_configured_as(const velmo_cache& cache, uint32_t page_count, uint64_t page_size)
{
    return cache.page_size != 0 && cache.page_size == page_size && cache.page_count == page_count;
}

/// Creates the new cache while the old one is still in use. So if this fails, the voices can continue to use the old
/// cache.
velmo_result create_successor(velmo_mixer* mixer, const velmo_cache& current, uint32_t page_count, uint64_t page_size,
                              velmo_cache* successor)
{
    if (page_count < min_page_count)
        return velmo_error_invalidinput;
    if (current.page_size != 0 && current.page_size != page_size && velmo_mixer_has_audio_files(mixer))
        return velmo_error_forbidden;
    if (page_size > UINT32_MAX)
        return velmo_error_outofmemory;
    return velmo_cache_initialize(successor, &mixer->allocator, page_count, static_cast<uint32_t>(page_size));
}

velmo_result hand_out(uint32_t page_count, uint32_t page_size, uint32_t* page_count_out, uint32_t* page_size_out)
{
    if (page_count_out)
        *page_count_out = page_count;
    if (page_size_out)
        *page_size_out = page_size;
    return velmo_success;
}

} // namespace

velmo_result velmo_mixer_configure_cache(velmo_mixer* mixer, uint32_t page_count, uint32_t page_size)
{
    velmo_sample_store* store = mixer->store;
    if (is_configured_as(store->byte_cache, page_count, page_size))
        return velmo_success;
    if (page_size < min_page_size || !std::has_single_bit(page_size))
        return velmo_error_invalidinput;

    velmo_cache cache;
    if (const velmo_result result = create_successor(mixer, store->byte_cache, page_count, page_size, &cache))
        return result;
    HashTable slots;
    const bool has_slots = HashTableCreate(&slots, &mixer->allocator, page_count, true);
    if (has_slots)
    {
        HashTableSetHashFunction(&slots, hash_page_key);
        HashTableSetKeyComparisonFunction(&slots, compare_page_keys);
        const velmo_lock_guard lock(&store->lock);
        std::swap(store->byte_cache, cache);
        std::swap(store->byte_cache_slots, slots);
    }
    HashTableDestroy(&slots);
    velmo_cache_destroy(&cache);
    return has_slots ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_mixer_configure_sample_cache(velmo_mixer* mixer, uint32_t page_count, uint32_t frames_per_page)
{
    velmo_sample_store* store = mixer->store;
    const uint64_t page_size = uint64_t{frames_per_page} * mixer->channels * sizeof(float);
    if (is_configured_as(store->sample_cache, page_count, page_size))
        return velmo_success;
    if (frames_per_page < min_frames_per_page || !std::has_single_bit(frames_per_page))
        return velmo_error_invalidinput;

    velmo_cache cache;
    if (const velmo_result result = create_successor(mixer, store->sample_cache, page_count, page_size, &cache))
        return result;
    {
        const velmo_lock_guard lock(&store->lock);
        velmo_sample_store_wait_for_filling(store);
        velmo_sample_store_drop_sample_pages(store, every_file);
        std::swap(store->sample_cache, cache);
        // If the value is unchanged, don't write it, because worker threads may be reading it without a lock. A change
        // is safe, because create_successor only allows it while no worker is reading.
        if (store->frames_per_page != frames_per_page)
            store->frames_per_page = frames_per_page;
    }
    velmo_cache_destroy(&cache);
    return velmo_success;
}

velmo_result velmo_mixer_get_cache_configuration(const velmo_mixer* mixer, uint32_t* page_count, uint32_t* page_size)
{
    return hand_out(mixer->store->byte_cache.page_count, mixer->store->byte_cache.page_size, page_count, page_size);
}

velmo_result velmo_mixer_get_sample_cache_configuration(const velmo_mixer* mixer, uint32_t* page_count,
                                                        uint32_t* frames_per_page)
{
    return hand_out(mixer->store->sample_cache.page_count, mixer->store->frames_per_page, page_count, frames_per_page);
}

velmo_result velmo_mixer_ensure_caches_are_initialized(velmo_mixer* mixer, bool want_byte_cache, bool want_sample_cache)
{
    if (want_byte_cache && mixer->store->byte_cache.page_size == 0)
        if (const velmo_result result = velmo_mixer_configure_cache(mixer, default_page_count, default_page_size))
            return result;
    if (want_sample_cache && mixer->store->sample_cache.page_size == 0)
        return velmo_mixer_configure_sample_cache(mixer, default_page_count, 2u * mixer->max_frames_per_buffer);
    return velmo_success;
}

void velmo_mixer_empty_caches(velmo_mixer* mixer)
{
    const velmo_lock_guard lock(&mixer->store->lock);
    velmo_sample_store_drop_byte_pages(mixer->store, every_file);
    velmo_sample_store_drop_sample_pages(mixer->store, every_file);
}
