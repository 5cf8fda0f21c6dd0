// A cache for pages of equal size. It has a fixed number of slots, and each slot has memory for one page. If all slots
// are full, a new page replaces the page that hasn't been used for the longest time.
//
// The owner of the cache must protect it with a lock, and remember which page is in which slot. If all members of a
// `velmo_cache` are 0, it has no memory yet.
#pragma once

#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_audio_file;

/// Identifies a page of an audio file. Contains the address of the file, because its index in the mixer's list of audio
/// files can change.
struct velmo_page_key
{
    velmo_audio_file* file; ///< Null if the slot contains no page.
    uint32_t page;

    bool operator==(const velmo_page_key&) const = default;
};

struct velmo_cache_slot
{
    velmo_page_key key;
    uint32_t older;
    uint32_t newer;
};

struct velmo_cache
{
    const velmo_memory_functions* memory;
    uint32_t page_size; ///< In bytes.
    uint32_t page_count;
    uint8_t* storage;
    /// All slots, linked in a ring from the oldest to the newest. The additional slot at index `page_count` contains no
    /// page. It marks where the ring begins and ends.
    velmo_cache_slot* slots;
};

/// Doesn't write to the memory of the pages. So the operating system only provides this memory when pages are stored in
/// it. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_cache_initialize(velmo_cache* cache, const velmo_memory_functions* memory,
                                                  uint32_t page_count, uint32_t page_size);
void velmo_cache_destroy(velmo_cache* cache);

/// Marks the page in this slot as just used, so that all other pages are replaced before it.
void velmo_cache_touch(velmo_cache* cache, uint32_t slot);
/// Takes the slot out of the cache, so that no other thread uses it. You can then fill its page without holding the
/// lock that protects the cache. Afterwards, velmo_cache_give_back puts the slot back, and marks its page as just used.
void velmo_cache_take_slot(velmo_cache* cache, uint32_t slot);
void velmo_cache_give_back(velmo_cache* cache, uint32_t slot, velmo_page_key key);
/// Removes the page from the slot. The next new page will be stored in this slot.
void velmo_cache_remove_item(velmo_cache* cache, uint32_t slot);

/// Returns the memory of `count` slots to the operating system, beginning with `first`. The slots must be empty. You
/// can still store new pages in them later.
void velmo_cache_return_memory(const velmo_cache* cache, uint32_t first, uint32_t count);

/// Returns the slot whose page hasn't been used for the longest time. Returns `page_count` if velmo_cache_take_slot has
/// taken all slots out of the cache.
inline uint32_t velmo_cache_get_oldest_slot(const velmo_cache* cache)
{
    return cache->slots[cache->page_count].newer;
}

inline uint8_t* velmo_cache_get_page(const velmo_cache* cache, uint32_t slot)
{
    return cache->storage + uint64_t{slot} * cache->page_size;
}

/// Returns the slot whose page contains this address, or `page_count` if the address isn't in the cache.
uint32_t velmo_cache_find_slot(const velmo_cache* cache, const void* page);
