/*
 * Keeps one doubly linked list of free blocks for each order. An allocation takes the first block
 * of the smallest sufficient order and halves it until it fits. Freeing a block merges it with its
 * neighbour of the same order, as often as possible. The links are slot numbers in the free blocks
 * themselves, and the tags tell whether a neighbour can be merged. The pool must be initialised
 * before any other call.
 */
#include "runtime/velmo_memory_pool.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace
{

constexpr int32_t none = -1;
constexpr int32_t highest_order = velmo_memory_pool_orders - 1;
// Orders up to 30 fit into the lower five bits of a tag. A free block of order 3 has the tag 0x23.
constexpr uint8_t order_mask = 0x1F;
constexpr uint8_t free_mark = 0x20;
constexpr uint64_t largest_request = uint64_t{1} << 30;
constexpr int32_t largest_slot = 4096;

/// Stored in the first bytes of each free block. Connects the free blocks of the same size.
struct free_links
{
    int32_t next;
    int32_t previous;
};

uint8_t* address_of(const velmo_memory_pool* pool, int32_t slot)
{
    // Calculated with 64 bits, because the offset in an arena of almost 4 GiB doesn't fit into an
    // `int32_t`.
    return pool->slots + int64_t{slot} * pool->slot_size;
}

int32_t slot_of(const velmo_memory_pool* pool, const void* block)
{
    return static_cast<int32_t>((static_cast<const uint8_t*>(block) - pool->slots) / pool->slot_size);
}

free_links* links_of(velmo_memory_pool* pool, int32_t slot)
{
    return reinterpret_cast<free_links*>(address_of(pool, slot));
}

void push_free_block(velmo_memory_pool* pool, int32_t slot, int32_t order)
{
    const int32_t head = pool->free_heads[order];
    *links_of(pool, slot) = {head, none};
    if (head != none)
        links_of(pool, head)->previous = slot;
    pool->free_heads[order] = slot;
    pool->tags[slot] = static_cast<uint8_t>(free_mark | order);
}

// Leaves the tag as it is, so the caller must then write a new one.
void unlink_free_block(velmo_memory_pool* pool, int32_t slot, int32_t order)
{
    const free_links links = *links_of(pool, slot);
    if (links.previous == none)
        pool->free_heads[order] = links.next;
    else
        links_of(pool, links.previous)->next = links.next;
    if (links.next != none)
        links_of(pool, links.next)->previous = links.previous;
}

} // namespace

void velmo_memory_pool_initialize(velmo_memory_pool* pool, void* arena, uint32_t arena_bytes, int32_t slot_size)
{
    // A slot must have room for `free_links`, which takes 8 bytes. Limiting the size before
    // rounding keeps negative requests out of the unsigned calculation.
    const auto size = std::bit_ceil<uint32_t>(std::clamp<int32_t>(slot_size, sizeof(free_links), largest_slot));
    pool->slot_size = static_cast<int32_t>(size);
    // Each slot costs one more byte for its tag. With 1024 bytes and slots of 16 bytes, 1024 / 17
    // gives 60 slots.
    pool->slot_count = static_cast<int32_t>(arena_bytes / (size + 1));
    pool->slots = static_cast<uint8_t*>(arena);
    pool->tags = address_of(pool, pool->slot_count);
    std::ranges::fill(pool->free_heads, none);

    int32_t slot = 0;
    // Splits the slots into powers of two, the largest first, so that each block begins at a
    // multiple of its size. 60 slots become blocks of 32, 16, 8 and 4 at the slots 0, 32, 48 and
    // 56.
    for (int32_t order = highest_order; order >= 0; --order)
    {
        if (pool->slot_count & (1 << order))
        {
            push_free_block(pool, slot, order);
            slot += 1 << order;
        }
    }
}

void* velmo_memory_pool_malloc(velmo_memory_pool* pool, uint64_t bytes)
{
    const uint64_t block_size = velmo_memory_pool_roundup(pool, bytes);
    if (block_size == 0)
        return nullptr;

    // With slots of 16 bytes, 100 bytes are rounded up to 128, and the order is 7 - 4 = 3.
    const int32_t wanted = std::countr_zero(block_size) - std::countr_zero<uint32_t>(pool->slot_size);
    int32_t order = wanted;
    while (order <= highest_order && pool->free_heads[order] == none)
        ++order;
    if (order > highest_order)
        return nullptr;

    const int32_t slot = pool->free_heads[order];
    unlink_free_block(pool, slot, order);
    // Returns the upper halves to the lists. If order 3 is wanted and slot 0 has order 5, slot 16
    // becomes free with order 4, and slot 8 with order 3.
    while (order-- > wanted)
        push_free_block(pool, slot + (1 << order), order);
    pool->tags[slot] = static_cast<uint8_t>(wanted);
    return address_of(pool, slot);
}

void velmo_memory_pool_free(velmo_memory_pool* pool, void* block)
{
    int32_t slot = slot_of(pool, block);
    int32_t order = pool->tags[slot] & order_mask;
    for (; order < highest_order; ++order)
    {
        const int32_t buddy = slot ^ (1 << order);
        // The neighbour must be free as a whole. If it has been split, its tag contains a smaller
        // order, and merging ends.
        if (buddy >= pool->slot_count || pool->tags[buddy] != (free_mark | order))
            break;
        unlink_free_block(pool, buddy, order);
        pool->tags[std::max(slot, buddy)] = 0;
        slot = std::min(slot, buddy);
    }
    push_free_block(pool, slot, order);
}

void* velmo_memory_pool_realloc(velmo_memory_pool* pool, void* block, uint64_t bytes)
{
    if (bytes > largest_request)
        return nullptr;
    const uint64_t old_size = velmo_memory_pool_size(pool, block);
    if (bytes <= old_size)
        return block;

    void* moved = velmo_memory_pool_malloc(pool, bytes);
    if (moved)
    {
        // Must happen before the old block is freed, because freeing writes the links into its
        // first bytes.
        std::memcpy(moved, block, old_size);
        velmo_memory_pool_free(pool, block);
    }
    return moved;
}

bool velmo_memory_pool_contains(const velmo_memory_pool* pool, const void* block)
{
    const auto address = reinterpret_cast<uintptr_t>(block);
    return address >= reinterpret_cast<uintptr_t>(pool->slots) && address < reinterpret_cast<uintptr_t>(pool->tags);
}

uint64_t velmo_memory_pool_size(const velmo_memory_pool* pool, const void* block)
{
    return static_cast<uint64_t>(pool->slot_size) << (pool->tags[slot_of(pool, block)] & order_mask);
}

uint64_t velmo_memory_pool_roundup(const velmo_memory_pool* pool, uint64_t bytes)
{
    return bytes > largest_request ? 0 : std::bit_ceil(std::max<uint64_t>(bytes, pool->slot_size));
}
