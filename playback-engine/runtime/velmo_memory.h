// Templates that allocate memory for elements of any type. The caller passes the allocator as `velmo_memory_functions`.
#pragma once

#include "velmo_tables.h"

#include <cstdint>
#include <memory>
#include <type_traits>

/// Returns uninitialised memory for `count` elements, or null if memory runs out.
template <typename T>
[[nodiscard]] T* velmo_allocate(const velmo_memory_functions* memory, uint64_t count = 1)
{
    static_assert(std::is_trivially_destructible_v<T>, "velmo_deallocate runs no destructor");
    if (count > UINT64_MAX / sizeof(T))
        return nullptr;
    return static_cast<T*>(memory->malloc(count * sizeof(T), memory->user_data));
}

/// Returns memory for `count` value-initialised elements, or null if memory runs out. Simple structures are filled with
/// zeros.
template <typename T>
[[nodiscard]] T* velmo_allocate_zeroed(const velmo_memory_functions* memory, uint64_t count = 1)
{
    T* records = velmo_allocate<T>(memory, count);
    if (records)
        std::uninitialized_value_construct_n(records, count);
    return records;
}

/// Frees a block. `memory` must be the allocator of the block. `block` may be null.
inline void velmo_deallocate(const velmo_memory_functions* memory, void* block)
{
    if (block)
        memory->free(block, memory->user_data);
}
