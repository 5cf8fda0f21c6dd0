// A fixed number of equal pages, ordered by when they were last wanted. Finding a page is the owner's business, and
// so is locking. A zeroed record is a cache that isn't configured.
#pragma once

#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_audio_file;

/// Files are told apart by their address, so renumbering them doesn't concern the caches.
struct velmo_page_key
{
    velmo_audio_file* file; ///< Null in a free slot.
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
    velmo_cache_slot* slots; ///< A ring, closed by one more slot at `page_count` that has no page.
};

/// Leaves the pages untouched, so that the system provides them only as they are used. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_cache_initialize(velmo_cache* cache, const velmo_memory_functions* memory,
                                                  uint32_t page_count, uint32_t page_size);
void velmo_cache_destroy(velmo_cache* cache);

/// Makes the slot the last to be given up.
void velmo_cache_touch(velmo_cache* cache, uint32_t slot);
/// Takes the slot out of the order, for somebody to fill it without the lock. Nothing else may be done with it until
/// it is given back, which makes it the last to be given up.
void velmo_cache_lend(velmo_cache* cache, uint32_t slot);
void velmo_cache_give_back(velmo_cache* cache, uint32_t slot, velmo_page_key key);
/// Frees the slot, which is then the first to be used again.
void velmo_cache_remove_item(velmo_cache* cache, uint32_t slot);

/// Gives the memory of consecutive free slots back to the system, which provides it anew as it is used.
void velmo_cache_return_memory(const velmo_cache* cache, uint32_t first, uint32_t count);

/// `page_count` when all are lent.
inline uint32_t velmo_cache_get_oldest_slot(const velmo_cache* cache)
{
    return cache->slots[cache->page_count].newer;
}

inline uint8_t* velmo_cache_get_page(const velmo_cache* cache, uint32_t slot)
{
    return cache->storage + uint64_t{slot} * cache->page_size;
}

/// The slot whose page lies at that address; `page_count` for an address outside the cache.
uint32_t velmo_cache_find_slot(const velmo_cache* cache, const void* page);
