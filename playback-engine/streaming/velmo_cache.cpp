#include "streaming/velmo_cache.h"

#include "runtime/velmo_memory.h"

#include <algorithm>
#include <sys/mman.h>
#include <unistd.h>

namespace
{

void unlink(velmo_cache_slot* slots, uint32_t slot)
{
    slots[slots[slot].older].newer = slots[slot].newer;
    slots[slots[slot].newer].older = slots[slot].older;
}

void link_after(velmo_cache_slot* slots, uint32_t slot, uint32_t older)
{
    slots[slot].older = older;
    slots[slot].newer = slots[older].newer;
    slots[slots[older].newer].older = slot;
    slots[older].newer = slot;
}

} // namespace

velmo_result velmo_cache_initialize(velmo_cache* cache, const velmo_memory_functions* memory, uint32_t page_count,
                                    uint32_t page_size)
{
    *cache = {memory, page_size, page_count};
    cache->storage = velmo_allocate<uint8_t>(memory, uint64_t{page_count} * page_size);
    if (cache->storage)
        cache->slots = velmo_allocate<velmo_cache_slot>(memory, uint64_t{page_count} + 1);
    if (!cache->slots)
    {
        velmo_cache_destroy(cache);
        return velmo_error_outofmemory;
    }

    cache->slots[page_count] = {{}, page_count, page_count};
    for (uint32_t slot = page_count; slot-- > 0;)
    {
        cache->slots[slot].key = {};
        link_after(cache->slots, slot, page_count);
    }
    return velmo_success;
}

void velmo_cache_destroy(velmo_cache* cache)
{
    velmo_deallocate(cache->memory, cache->storage);
    velmo_deallocate(cache->memory, cache->slots);
    *cache = {};
}

void velmo_cache_touch(velmo_cache* cache, uint32_t slot)
{
    unlink(cache->slots, slot);
    link_after(cache->slots, slot, cache->slots[cache->page_count].older);
}

void velmo_cache_take_slot(velmo_cache* cache, uint32_t slot)
{
    cache->slots[slot].key = {};
    unlink(cache->slots, slot);
}

void velmo_cache_give_back(velmo_cache* cache, uint32_t slot, velmo_page_key key)
{
    cache->slots[slot].key = key;
    link_after(cache->slots, slot, cache->slots[cache->page_count].older);
}

void velmo_cache_remove_item(velmo_cache* cache, uint32_t slot)
{
    velmo_cache_take_slot(cache, slot);
    link_after(cache->slots, slot, cache->page_count);
}

void velmo_cache_return_memory(const velmo_cache* cache, uint32_t first, uint32_t count)
{
    const uintptr_t system_page = sysconf(_SC_PAGESIZE);
    const auto address_of = [&](uint32_t slot)
    { return reinterpret_cast<uintptr_t>(velmo_cache_get_page(cache, slot)); };
    // The operating system divides memory into its own pages. Return only those system pages that lie completely within
    // these slots.
    const uintptr_t start = (address_of(first) + system_page - 1) / system_page;
    const uintptr_t end = address_of(first + count) / system_page;
    if (start < end)
        madvise(reinterpret_cast<void*>(start * system_page), (end - start) * system_page, MADV_DONTNEED);
}

uint32_t velmo_cache_find_slot(const velmo_cache* cache, const void* page)
{
    // If the address is before the cache, this subtraction results in a very large number. So the function returns
    // `page_count`.
    const uintptr_t offset = reinterpret_cast<uintptr_t>(page) - reinterpret_cast<uintptr_t>(cache->storage);
    return static_cast<uint32_t>(std::min<uintptr_t>(offset / cache->page_size, cache->page_count));
}
