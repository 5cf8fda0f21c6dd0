#include "streaming/velmo_sample_store.h"

#include "runtime/velmo_memory.h"

#include <algorithm>
#include <cassert>
#include <cstring>
#include <span>
#include <utility>

namespace
{

velmo_page_entry& entry_of(velmo_page_key key)
{
    return key.file->pages.load()[key.page];
}

const float* samples_of(const velmo_cache* cache, uint32_t slot)
{
    return reinterpret_cast<const float*>(velmo_cache_get_page(cache, slot));
}

/// Makes sure that voices no longer find the page in this slot, so that the slot can be used for another page. If a
/// voice is reading the page at the moment, returns false and changes nothing.
bool evict_sample_page(velmo_sample_store* store, uint32_t slot)
{
    const velmo_page_key key = store->sample_cache.slots[slot].key;
    if (!key.file)
        return true;

    velmo_page_entry& entry = entry_of(key);
    if (store->entry_in_use == &entry)
        return false;

    // Since this copy of the page was loaded, the page may have been preloaded or loaded again. In this case, `entry`
    // points to the new copy, and must not be cleared.
    const float* samples = entry;
    if (samples == samples_of(&store->sample_cache, slot))
        entry = nullptr;

    // A voice may have started to read the page just now. Voices first set `entry_in_use`, and then read `entry`. This
    // function first clears `entry`, and then reads `entry_in_use`. These operations are sequentially consistent. So
    // either the voice doesn't find the page, or this function notices the voice and restores `entry`.
    if (store->entry_in_use != &entry)
        return true;
    entry = samples;
    return false;
}

/// Makes room in the sample cache. Removes the pages that haven't been used for the longest time, and stores their
/// slots in `slots`. Skips pages that a voice is reading. Returns the number of slots, which may be smaller than the
/// size of `slots`.
uint32_t evict_oldest_slots(velmo_sample_store* store, std::span<uint32_t> slots)
{
    velmo_cache* cache = &store->sample_cache;
    uint32_t count = 0;
    for (uint32_t next = velmo_cache_get_oldest_slot(cache); next != cache->page_count && count < slots.size();)
    {
        const uint32_t slot = std::exchange(next, cache->slots[next].newer);
        if (!evict_sample_page(store, slot))
            continue;
        velmo_cache_take_slot(cache, slot);
        slots[count++] = slot;
    }
    return count;
}

/// Returns one or more slots into which new pages can be copied. If the cache is very small, this function may have to
/// wait until other threads have filled their slots.
std::span<const uint32_t> reserve_slots(velmo_sample_store* store, std::span<uint32_t> slots)
{
    const velmo_lock_guard lock(&store->lock);
    uint32_t count = 0;
    while (store->is_waiting_for_filling || (count = evict_oldest_slots(store, slots)) == 0)
        velmo_condition_variable_wait(&store->filling_changed, &store->lock);
    store->filling_page_count += count;
    store->has_used_memory = true;
    return slots.first(count);
}

void publish_slots(velmo_sample_store* store, std::span<const uint32_t> slots, velmo_page_key first)
{
    const velmo_lock_guard lock(&store->lock);
    for (auto i = static_cast<uint32_t>(slots.size()); i-- > 0; --store->filling_page_count)
    {
        const velmo_page_key key{first.file, first.page + i};
        velmo_cache_give_back(&store->sample_cache, slots[i], key);
        entry_of(key) = samples_of(&store->sample_cache, slots[i]);
    }
    velmo_condition_variable_broadcast(&store->filling_changed);
}

/// How many pages are returned to the operating system while the lock is held. This takes less than a millisecond, so
/// other threads don't have to wait long for the lock.
constexpr uint32_t pages_returned_at_once = 512;

/// Returns the memory of some pages to the operating system, beginning with the slot `first`. Returns false at the end
/// of the cache, or if a voice or a worker thread needs the cache.
bool return_memory_from(velmo_sample_store* store, uint32_t first)
{
    const velmo_lock_guard lock(&store->lock);
    velmo_cache* cache = &store->sample_cache;
    const uint32_t end = std::min(first + pages_returned_at_once, cache->page_count);
    for (uint32_t slot = first; slot < end; ++slot)
    {
        if (store->open_stream_count > 0 || store->filling_page_count > 0 || !evict_sample_page(store, slot))
        {
            store->has_used_memory = true;
            return false;
        }
        velmo_cache_remove_item(cache, slot);
    }
    if (first < end)
        velmo_cache_return_memory(cache, first, end - first);
    return first < end;
}

void drop_byte_page(velmo_sample_store* store, uint32_t slot)
{
    if (store->byte_cache.slots[slot].key.file)
        HashTableRemove(&store->byte_cache_slots, &store->byte_cache.slots[slot].key);
    velmo_cache_remove_item(&store->byte_cache, slot);
}

void return_byte_cache(velmo_sample_store* store)
{
    const velmo_lock_guard lock(&store->lock);
    for (uint32_t slot = 0; slot < store->byte_cache.page_count; ++slot)
        drop_byte_page(store, slot);
    velmo_cache_return_memory(&store->byte_cache, 0, store->byte_cache.page_count);
}

velmo_preloaded_byte_page* first_preloaded_from(velmo_page_key key)
{
    return std::ranges::lower_bound(key.file->preloaded_byte_pages, key.page, {}, &velmo_preloaded_byte_page::page);
}

const uint8_t* find_preloaded_byte_page(velmo_page_key key)
{
    const velmo_preloaded_byte_page* found = first_preloaded_from(key);
    return found != key.file->preloaded_byte_pages.end() && found->page == key.page ? found->bytes : nullptr;
}

} // namespace

velmo_result velmo_sample_store_create(const velmo_memory_functions* memory, velmo_sample_store** created)
{
    auto* store = velmo_allocate_zeroed<velmo_sample_store>(memory);
    if (!store)
        return velmo_error_outofmemory;
    if (const velmo_result result = velmo_mutex_initialize(&store->lock, false))
    {
        velmo_deallocate(memory, store);
        return result;
    }
    if (const velmo_result result = velmo_condition_variable_initialize(&store->filling_changed))
    {
        velmo_mutex_destroy(&store->lock);
        velmo_deallocate(memory, store);
        return result;
    }
    velmo_vector_initialize(&store->idle_decoders, memory);
    velmo_vector_initialize(&store->scratch, memory);
    *created = store;
    return velmo_success;
}

void velmo_sample_store_destroy(velmo_sample_store* store, const velmo_memory_functions* memory)
{
    if (!store)
        return;
    velmo_vector_destroy(&store->scratch);
    velmo_vector_destroy(&store->idle_decoders);
    velmo_cache_destroy(&store->sample_cache);
    HashTableDestroy(&store->byte_cache_slots);
    velmo_cache_destroy(&store->byte_cache);
    velmo_condition_variable_destroy(&store->filling_changed);
    velmo_mutex_destroy(&store->lock);
    velmo_deallocate(memory, store);
}

void velmo_sample_store_drop_byte_pages(velmo_sample_store* store, bool (*selects)(const velmo_audio_file*))
{
    for (uint32_t slot = 0; slot < store->byte_cache.page_count; ++slot)
        if (const velmo_audio_file* file = store->byte_cache.slots[slot].key.file; file && selects(file))
            drop_byte_page(store, slot);
}

void velmo_sample_store_drop_sample_pages(velmo_sample_store* store, bool (*selects)(const velmo_audio_file*))
{
    for (uint32_t slot = 0; slot < store->sample_cache.page_count; ++slot)
    {
        // Every page can be removed: the caller holds the mixer lock, so no voice is reading a page.
        const velmo_audio_file* file = store->sample_cache.slots[slot].key.file;
        if (file && selects(file) && evict_sample_page(store, slot))
            velmo_cache_remove_item(&store->sample_cache, slot);
    }
}

void velmo_sample_store_cache_sample_pages(velmo_sample_store* store, velmo_page_key first, uint32_t count,
                                           const float* samples)
{
    // Copy the last page first. A voice starts to play as soon as it finds the first page, and it needs the following
    // pages soon after.
    while (count > 0)
    {
        uint32_t room[16];
        const auto slots = reserve_slots(store, std::span(room, std::min<size_t>(count, std::size(room))));
        count -= static_cast<uint32_t>(slots.size());

        // Don't hold the lock while you copy. If the memory of a page is used for the first time, the operating system
        // has to provide it, which takes time.
        const velmo_cache* cache = &store->sample_cache;
        for (size_t i = 0; i < slots.size(); ++i)
            std::memcpy(velmo_cache_get_page(cache, slots[i]), samples + (count + i) * cache->page_size / sizeof(float),
                        cache->page_size);
        publish_slots(store, slots, {first.file, first.page + count});
    }
}

void velmo_sample_store_return_memory(velmo_sample_store* store)
{
    return_byte_cache(store);
    store->has_used_memory = false;
    for (uint32_t first = 0; return_memory_from(store, first); first += pages_returned_at_once)
    {
    }
}

void velmo_sample_store_wait_for_filling(velmo_sample_store* store)
{
    store->is_waiting_for_filling = true;
    while (store->filling_page_count > 0)
        velmo_condition_variable_wait(&store->filling_changed, &store->lock);
    store->is_waiting_for_filling = false;
    velmo_condition_variable_broadcast(&store->filling_changed);
}

const uint8_t* velmo_sample_store_find_byte_page(velmo_sample_store* store, velmo_page_key key)
{
    assert(velmo_mutex_is_held(&store->lock));
    if (const uint8_t* preloaded = find_preloaded_byte_page(key))
        return preloaded;
    const uint32_t number = HashTableNumberFromValue(HashTableGet(&store->byte_cache_slots, &key));
    if (number == 0)
        return nullptr;
    velmo_cache_touch(&store->byte_cache, number - 1);
    return velmo_cache_get_page(&store->byte_cache, number - 1);
}

void velmo_sample_store_cache_byte_page(velmo_sample_store* store, velmo_page_key key, const uint8_t* bytes)
{
    if (velmo_sample_store_find_byte_page(store, key))
        return;

    velmo_cache* cache = &store->byte_cache;
    const uint32_t slot = velmo_cache_get_oldest_slot(cache);
    drop_byte_page(store, slot);
    cache->slots[slot].key = key;
    if (HashTablePut(&store->byte_cache_slots, &cache->slots[slot].key, HashTableValueFromNumber(slot + 1)) != 0)
        return velmo_cache_remove_item(cache, slot);
    std::memcpy(velmo_cache_get_page(cache, slot), bytes, cache->page_size);
    velmo_cache_touch(cache, slot);
}

bool velmo_sample_store_preload_byte_page(velmo_sample_store* store, velmo_page_key key, const uint8_t* bytes)
{
    if (find_preloaded_byte_page(key))
        return true;

    velmo_vector<velmo_preloaded_byte_page>* pages = &key.file->preloaded_byte_pages;
    const auto index = static_cast<uint32_t>(first_preloaded_from(key) - pages->begin());
    const velmo_preloaded_byte_page page{key.page,
                                         velmo_allocate<uint8_t>(pages->memory_functions, store->byte_cache.page_size)};
    if (!page.bytes || !velmo_vector_insert_copy(pages, index, &page))
    {
        velmo_deallocate(pages->memory_functions, page.bytes);
        return false;
    }
    std::memcpy(page.bytes, bytes, store->byte_cache.page_size);
    return true;
}

bool velmo_sample_store_touch_sample_page(velmo_sample_store* store, velmo_page_key key)
{
    assert(velmo_mutex_is_held(&store->lock));
    const float* samples = entry_of(key);
    if (!samples)
        return false;
    if (const uint32_t slot = velmo_cache_find_slot(&store->sample_cache, samples);
        slot < store->sample_cache.page_count)
        velmo_cache_touch(&store->sample_cache, slot);
    return true;
}

bool velmo_sample_store_is_preloaded(const velmo_sample_store* store, const float* samples)
{
    return samples && velmo_cache_find_slot(&store->sample_cache, samples) == store->sample_cache.page_count;
}
