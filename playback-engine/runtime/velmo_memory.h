// Typed allocation through a table of memory functions.
#pragma once

#include "velmo_tables.h"

#include <cstdint>
#include <memory>
#include <type_traits>

/// Room for `count` uninitialised records, or null.
template <typename T>
[[nodiscard]] T* velmo_allocate(const velmo_memory_functions* memory, uint64_t count = 1)
{
    static_assert(std::is_trivially_destructible_v<T>, "velmo_deallocate runs no destructor");
    if (count > UINT64_MAX / sizeof(T))
        return nullptr;
    return static_cast<T*>(memory->malloc(count * sizeof(T), memory->user_data));
}

/// `count` value-initialised (for plain records: zeroed) records, or null.
template <typename T>
[[nodiscard]] T* velmo_allocate_zeroed(const velmo_memory_functions* memory, uint64_t count = 1)
{
    T* records = velmo_allocate<T>(memory, count);
    if (records)
        std::uninitialized_value_construct_n(records, count);
    return records;
}

/// Gives a block back to the table that it came from. Null is harmless.
inline void velmo_deallocate(const velmo_memory_functions* memory, void* block)
{
    if (block)
        memory->free(block, memory->user_data);
}
