/*
 * Hands out blocks from one arena obtained from the parent, and passes requests that the pool
 * can't serve on to the parent. The address of a block decides who frees or resizes it. The mutex
 * guards the pool, but malloc, free and realloc call the parent without holding it, so with
 * several threads the parent has to do its own locking.
 */
#include "runtime/velmo_pool_allocator.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace
{

// Starts the pool from scratch, so no block of it may be in use. Resizing ensures this with
// `untouched`.
void build_pool(velmo_pool_allocator* allocator, void* arena, uint32_t arena_bytes, int32_t slot_size)
{
    allocator->arena = arena;
    allocator->arena_size = arena_bytes;
    velmo_memory_pool_initialize(&allocator->pool, arena, arena_bytes, slot_size);
}

// Returns true if the block belongs to the pool, and false if it belongs to the parent. Needs no lock, because the pool
// can't be resized any more after the first allocation.
bool is_pooled(const velmo_pool_allocator* allocator, const void* block)
{
    return block && velmo_memory_pool_contains(&allocator->pool, block);
}

void* allocate_from_parent(const velmo_pool_allocator* allocator, uint64_t bytes)
{
    return allocator->parent->malloc(bytes, allocator->parent->user_data);
}

} // namespace

velmo_result velmo_pool_allocator_initialize(velmo_pool_allocator* allocator, const velmo_memory_functions* parent,
                                             uint32_t arena_bytes, int32_t slot_size)
{
    *allocator = {};
    // Zero is rejected too, as it has no bit set. The structure is cleared before this check, so
    // destroying it after an error finds no arena.
    if (!std::has_single_bit(arena_bytes))
        return velmo_error_invalidinput;
    if (const velmo_result result = velmo_mutex_initialize(&allocator->mutex, false))
        return result;

    allocator->parent = parent;
    void* arena = allocate_from_parent(allocator, arena_bytes);
    if (!arena)
    {
        // velmo_pool_allocator_destroy() returns early without an arena, so the mutex has to be
        // destroyed here.
        velmo_mutex_destroy(&allocator->mutex);
        return velmo_error_outofmemory;
    }

    build_pool(allocator, arena, arena_bytes, slot_size);
    allocator->memory_functions = {velmo_pool_allocator_malloc, velmo_pool_allocator_free, velmo_pool_allocator_realloc,
                                   allocator};
    allocator->untouched = true;
    return velmo_success;
}

void velmo_pool_allocator_destroy(velmo_pool_allocator* allocator)
{
    if (!allocator->arena)
        return;
    // Ends all pool blocks at once. Blocks that came from the parent aren't freed here.
    allocator->parent->free(allocator->arena, allocator->parent->user_data);
    allocator->arena = nullptr;
    velmo_mutex_destroy(&allocator->mutex);
}

velmo_result velmo_pool_allocator_resize(velmo_pool_allocator* allocator, uint32_t arena_bytes, int32_t slot_size)
{
    if (!std::has_single_bit(arena_bytes))
        return velmo_error_invalidinput;

    const velmo_lock_guard lock(&allocator->mutex);
    if (!allocator->untouched)
        return velmo_error_forbidden;
    void* arena = allocator->parent->realloc(allocator->arena, arena_bytes, allocator->parent->user_data);
    if (!arena)
        return velmo_error_outofmemory;
    build_pool(allocator, arena, arena_bytes, slot_size);
    return velmo_success;
}

void* velmo_pool_allocator_malloc(uint64_t bytes, void* user_data)
{
    auto* allocator = static_cast<velmo_pool_allocator*>(user_data);
    {
        const velmo_lock_guard lock(&allocator->mutex);
        // Even a request that ends up at the parent rules out later resizing.
        allocator->untouched = false;
        if (void* block = velmo_memory_pool_malloc(&allocator->pool, bytes))
            return block;
    }
    return allocate_from_parent(allocator, bytes);
}

void velmo_pool_allocator_free(void* block, void* user_data)
{
    auto* allocator = static_cast<velmo_pool_allocator*>(user_data);
    if (!is_pooled(allocator, block))
    {
        allocator->parent->free(block, allocator->parent->user_data);
        return;
    }
    const velmo_lock_guard lock(&allocator->mutex);
    velmo_memory_pool_free(&allocator->pool, block);
}

void* velmo_pool_allocator_realloc(void* block, uint64_t bytes, void* user_data)
{
    auto* allocator = static_cast<velmo_pool_allocator*>(user_data);
    // Null counts as not pooled, so the parent serves it even if the pool has room, and
    // `untouched` doesn't change. Parent blocks stay with the parent, even when they shrink.
    if (!is_pooled(allocator, block))
        return allocator->parent->realloc(block, bytes, allocator->parent->user_data);

    uint64_t old_size = 0;
    {
        const velmo_lock_guard lock(&allocator->mutex);
        if (void* resized = velmo_memory_pool_realloc(&allocator->pool, block, bytes))
            return resized;
        old_size = velmo_memory_pool_size(&allocator->pool, block);
    }

    void* moved = allocate_from_parent(allocator, bytes);
    if (moved)
    {
        // The smaller size keeps the copy inside both blocks: growing from 112 to 2000 bytes
        // copies 112.
        std::memcpy(moved, block, std::min(bytes, old_size));
        // This locks the mutex again, which isn't recursive, so the lock above must already be
        // released.
        velmo_pool_allocator_free(block, allocator);
    }
    return moved;
}
