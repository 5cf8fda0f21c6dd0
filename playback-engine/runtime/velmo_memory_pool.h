// A buddy allocator. It divides a large piece of memory, the arena, into blocks. The caller owns the arena. Not
// thread-safe.
//
// The arena begins with slots of the same size. A block of order k contains 2^k slots, and begins at a multiple of 2^k.
// The rest of the arena contains one byte for each slot: its tag, which describes the block that begins there.
#pragma once

#include <cstdint>

constexpr int32_t velmo_memory_pool_orders = 31;

struct velmo_memory_pool
{
    int32_t slot_size; ///< A power of two from 8 to 4096.
    int32_t slot_count;
    uint8_t* slots;
    int32_t free_heads[velmo_memory_pool_orders]; ///< For each order, the first slot of the first free block, or -1.
    /// For the first slot of each block: the order of the block, and whether the block is free.
    uint8_t* tags;
};

void velmo_memory_pool_initialize(velmo_memory_pool* pool, void* arena, uint32_t arena_bytes, int32_t slot_size);

/// Returns null if no free block is large enough.
[[nodiscard]] void* velmo_memory_pool_malloc(velmo_memory_pool* pool, uint64_t bytes);
void velmo_memory_pool_free(velmo_memory_pool* pool, void* block);

/// Enlarges a block, and moves it if necessary. If the block is already large enough, nothing changes. If there is no
/// suitable free block, returns null, and `block` stays valid.
[[nodiscard]] void* velmo_memory_pool_realloc(velmo_memory_pool* pool, void* block, uint64_t bytes);

bool velmo_memory_pool_contains(const velmo_memory_pool* pool, const void* block);
uint64_t velmo_memory_pool_size(const velmo_memory_pool* pool, const void* block);

/// Returns the size of the block that an allocation of `bytes` bytes would get, or 0 for more than 2^30 bytes.
uint64_t velmo_memory_pool_roundup(const velmo_memory_pool* pool, uint64_t bytes);
