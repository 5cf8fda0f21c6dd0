// A buddy allocator inside an arena that the caller owns. Not synchronised.
//
// A block of order k covers 2^k slots and starts at a multiple of 2^k. One tag byte for each slot follows the slots.
#pragma once

#include <cstdint>

constexpr int32_t velmo_memory_pool_orders = 31;

struct velmo_memory_pool
{
    int32_t slot_size; ///< A power of two, 8 to 4096.
    int32_t slot_count;
    uint8_t* slots;
    int32_t free_heads[velmo_memory_pool_orders]; ///< The first free block of each order, or -1.
    uint8_t* tags;                                ///< For the first slot of a block: its order, and whether it is free.
};

void velmo_memory_pool_initialize(velmo_memory_pool* pool, void* arena, uint32_t arena_bytes, int32_t slot_size);

/// Null when no free block is large enough.
[[nodiscard]] void* velmo_memory_pool_malloc(velmo_memory_pool* pool, uint64_t bytes);
void velmo_memory_pool_free(velmo_memory_pool* pool, void* block);

/// Blocks never shrink. On failure the result is null and `block` stays as it was.
[[nodiscard]] void* velmo_memory_pool_realloc(velmo_memory_pool* pool, void* block, uint64_t bytes);

bool velmo_memory_pool_contains(const velmo_memory_pool* pool, const void* block);
uint64_t velmo_memory_pool_size(const velmo_memory_pool* pool, const void* block);

/// The size of the block that a request would get; 0 above 2^30.
uint64_t velmo_memory_pool_roundup(const velmo_memory_pool* pool, uint64_t bytes);
