// A value that can be an integer, a double, a boolean, or an array of one of these types. The variant either owns the
// array, or only refers to it.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

enum velmo_variant_type : uint8_t
{
    velmo_variant_type_none,
    velmo_variant_type_int32,
    velmo_variant_type_double,
    velmo_variant_type_bool,
    velmo_variant_type_int32_array,
    velmo_variant_type_double_array,
    velmo_variant_type_bool_array
};

struct velmo_variant
{
    union
    {
        double as_double;
        int32_t as_int32;
        bool as_bool;
    } value;
    /// Allocates the arrays that the variant owns. May be null if it owns none.
    const velmo_memory_functions* memory_functions;
    const void* array;
    uint32_t array_size;
    bool owns_array;
    velmo_variant_type type;
};

void velmo_variant_initialize(velmo_variant* variant);
void velmo_variant_destroy(velmo_variant* variant);
void velmo_variant_reset(velmo_variant* variant, bool forget_allocator);

/// Only call this while the variant doesn't own an array.
void velmo_variant_set_allocation_functions(velmo_variant* variant, const velmo_memory_functions* memory);

void velmo_variant_set_int32(velmo_variant* variant, int32_t value);
void velmo_variant_set_double(velmo_variant* variant, double value);
void velmo_variant_set_bool(velmo_variant* variant, bool value);

/// If `copy` is false, the variant only refers to the elements, which must outlive it. If memory runs out, these
/// functions return false and leave the variant empty.
[[nodiscard]] bool velmo_variant_set_int32_array(velmo_variant* variant, const int32_t* elements, uint32_t count,
                                                 bool copy);
[[nodiscard]] bool velmo_variant_set_double_array(velmo_variant* variant, const double* elements, uint32_t count,
                                                  bool copy);
[[nodiscard]] bool velmo_variant_set_bool_array(velmo_variant* variant, const bool* elements, uint32_t count,
                                                bool copy);

/// If the variant has another type, these functions return false and don't change the outputs.
bool velmo_variant_get_int32(const velmo_variant* variant, int32_t* value);
bool velmo_variant_get_double(const velmo_variant* variant, double* value);
bool velmo_variant_get_bool(const velmo_variant* variant, bool* value);
bool velmo_variant_get_int32_array(const velmo_variant* variant, const int32_t** elements, uint32_t* count);
bool velmo_variant_get_double_array(const velmo_variant* variant, const double** elements, uint32_t* count);
bool velmo_variant_get_bool_array(const velmo_variant* variant, const bool** elements, uint32_t* count);

velmo_variant_type velmo_variant_get_type(const velmo_variant* variant);
uint32_t velmo_variant_get_array_size(const velmo_variant* variant);
uint32_t velmo_variant_get_element_size(const velmo_variant* variant);

/// Copies the value and uses the allocator of `source`. If `source` only refers to an array, `variant` still gets its
/// own copy of the elements. If memory runs out, returns false and leaves `variant` empty.
[[nodiscard]] bool velmo_variant_assign(velmo_variant* variant, const velmo_variant* source);

/// Returns true if both have the same type and the same value.
bool velmo_variant_compare(const velmo_variant* variant, const velmo_variant* other);
