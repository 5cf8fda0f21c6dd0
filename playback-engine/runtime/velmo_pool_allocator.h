// A thread-safe allocator with a memory pool. If the pool has no suitable block, the allocator gets the memory from
// another allocator, its parent.
//
// Don't move the structure after its initialisation, because it contains a pointer to itself.
#pragma once

#include "runtime/velmo_memory_pool.h"
#include "runtime/velmo_thread.h"
#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_pool_allocator
{
    velmo_memory_pool pool;
    velmo_memory_functions memory_functions; ///< Pass this to functions that should allocate from the pool.
    velmo_mutex mutex;
    const velmo_memory_functions* parent;
    void* arena;
    uint32_t arena_size;
    bool untouched; ///< True until the first allocation. Afterwards, the arena can't be resized any more.
};

/// Errors: velmo_error_invalidinput (`arena_bytes` isn't a power of two), velmo_error_outofmemory,
/// velmo_error_threading.
[[nodiscard]] velmo_result velmo_pool_allocator_initialize(velmo_pool_allocator* allocator,
                                                           const velmo_memory_functions* parent, uint32_t arena_bytes,
                                                           int32_t slot_size);

/// May also be called if the initialisation has failed, or if the structure only contains zeros.
void velmo_pool_allocator_destroy(velmo_pool_allocator* allocator);

/// Errors: velmo_error_invalidinput, velmo_error_forbidden (the pool was already used), velmo_error_outofmemory (the
/// old arena remains).
[[nodiscard]] velmo_result velmo_pool_allocator_resize(velmo_pool_allocator* allocator, uint32_t arena_bytes,
                                                       int32_t slot_size);

void* velmo_pool_allocator_malloc(uint64_t bytes, void* allocator);
void velmo_pool_allocator_free(void* block, void* allocator);
void* velmo_pool_allocator_realloc(void* block, uint64_t bytes, void* allocator);
