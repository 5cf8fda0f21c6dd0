// A thread-safe memory pool in front of a parent table, which serves whatever the pool cannot.
//
// The record points at itself: it stays where it was initialised.
#pragma once

#include "runtime/velmo_memory_pool.h"
#include "runtime/velmo_thread.h"
#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_pool_allocator
{
    velmo_memory_pool pool;
    velmo_memory_functions memory_functions; ///< The table to hand to the allocator's users.
    velmo_mutex mutex;
    const velmo_memory_functions* parent;
    void* arena;
    uint32_t arena_size;
    bool untouched; ///< Nothing was requested yet, so the arena may still move.
};

/// Errors: invalidinput (`arena_bytes` is no power of two), outofmemory, threading.
[[nodiscard]] velmo_result velmo_pool_allocator_initialize(velmo_pool_allocator* allocator,
                                                           const velmo_memory_functions* parent, uint32_t arena_bytes,
                                                           int32_t slot_size);

/// Harmless for a zeroed record and after a failed initialisation.
void velmo_pool_allocator_destroy(velmo_pool_allocator* allocator);

/// Errors: invalidinput, forbidden (after the first request), outofmemory (the old arena stays).
[[nodiscard]] velmo_result velmo_pool_allocator_resize(velmo_pool_allocator* allocator, uint32_t arena_bytes,
                                                       int32_t slot_size);

void* velmo_pool_allocator_malloc(uint64_t bytes, void* allocator);
void velmo_pool_allocator_free(void* block, void* allocator);
void* velmo_pool_allocator_realloc(void* block, uint64_t bytes, void* allocator);
