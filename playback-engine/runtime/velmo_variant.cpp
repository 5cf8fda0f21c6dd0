/*
 * Stores a tagged scalar or array and manages the memory of arrays that the variant owns. Scalar
 * setters release the old value and then write the new one. Array setters and assignment build a
 * borrowed variant first and pass it to `replace_value`, which copies the elements if asked,
 * releases the old value and installs the new one. Scalars have an array size of 0, and
 * `owns_array` is set only after a successful copy.
 */
#include "runtime/velmo_variant.h"

#include "runtime/velmo_memory.h"

#include <cstring>

namespace
{

uint64_t array_bytes(const velmo_variant* variant)
{
    // Widened before multiplying, because a 32-bit count times 8 bytes for a double can exceed 32
    // bits.
    return uint64_t{variant->array_size} * velmo_variant_get_element_size(variant);
}

// Leaves an empty variant of type none that keeps its allocator, so that later copies can still
// use it.
void release_value(velmo_variant* variant)
{
    if (variant->owns_array)
        velmo_deallocate(variant->memory_functions, const_cast<void*>(variant->array));
    *variant = {.memory_functions = variant->memory_functions};
}

/// Copies the array that the variant refers to, so that the variant owns its elements. Returns false if memory runs
/// out.
bool own_array(velmo_variant* variant)
{
    const velmo_memory_functions* memory = variant->memory_functions;
    // Without an allocator, the copy fails in the same way as when memory runs out.
    void* copy = memory ? velmo_allocate<uint8_t>(memory, array_bytes(variant)) : nullptr;
    if (!copy)
        return false;
    // The pointer changes only after the allocation has succeeded. Until then, the variant still
    // refers to the elements of someone else and has nothing to free.
    variant->array = std::memcpy(copy, variant->array, array_bytes(variant));
    variant->owns_array = true;
    return true;
}

/// Replaces the value of `variant`. If `copy` is true, copies the new array before the old value is released, because
/// the new elements may belong to the old value.
bool replace_value(velmo_variant* variant, velmo_variant borrowed, bool copy)
{
    // Scalars and empty arrays have size 0 and need no memory. A null pointer with a count above 0
    // is refused.
    const bool usable = borrowed.array_size == 0 || (borrowed.array && (!copy || own_array(&borrowed)));
    // The old value goes even if the new one can't be used, so a failure leaves the variant empty
    // rather than unchanged.
    release_value(variant);
    // This also takes over the allocator of `borrowed`, which is the one that made the copy and
    // must free it later.
    if (usable)
        *variant = borrowed;
    return usable;
}

bool set_array(velmo_variant* variant, velmo_variant_type type, const void* elements, uint32_t count, bool copy)
{
    // `owns_array` stays false here. For a count of 0 the pointer is dropped, so an empty array
    // doesn't keep an address it has no use for.
    const velmo_variant borrowed{.memory_functions = variant->memory_functions,
                                 .array = count > 0 ? elements : nullptr,
                                 .array_size = count,
                                 .type = type};
    return replace_value(variant, borrowed, copy);
}

// The output points to the array that the variant holds, not to a copy. An owned array is freed
// when the value is replaced, so the pointer is no longer valid then. An empty array gives null
// and 0.
template <typename T>
bool get_array(const velmo_variant* variant, velmo_variant_type type, const T** elements, uint32_t* count)
{
    if (variant->type != type)
        return false;
    *elements = static_cast<const T*>(variant->array);
    *count = variant->array_size;
    return true;
}

} // namespace

// Overwrites the fields without reading them, so it suits raw memory. A variant that owns an array
// must be destroyed instead, or the array is lost.
void velmo_variant_initialize(velmo_variant* variant)
{
    *variant = {};
}

void velmo_variant_destroy(velmo_variant* variant)
{
    velmo_variant_reset(variant, true);
}

void velmo_variant_reset(velmo_variant* variant, bool forget_allocator)
{
    // Must come before the allocator is forgotten, because freeing an owned array needs it.
    release_value(variant);
    if (forget_allocator)
        variant->memory_functions = nullptr;
}

void velmo_variant_set_allocation_functions(velmo_variant* variant, const velmo_memory_functions* memory)
{
    // An owned array isn't moved to the new allocator, but would later be freed through it.
    variant->memory_functions = memory;
}

void velmo_variant_set_int32(velmo_variant* variant, int32_t value)
{
    // The old value may be an owned array. Releasing it also sets the array size to 0, as scalars
    // require.
    release_value(variant);
    variant->type = velmo_variant_type_int32;
    variant->value.as_int32 = value;
}

void velmo_variant_set_double(velmo_variant* variant, double value)
{
    release_value(variant);
    variant->type = velmo_variant_type_double;
    variant->value.as_double = value;
}

void velmo_variant_set_bool(velmo_variant* variant, bool value)
{
    release_value(variant);
    variant->type = velmo_variant_type_bool;
    variant->value.as_bool = value;
}

bool velmo_variant_set_int32_array(velmo_variant* variant, const int32_t* elements, uint32_t count, bool copy)
{
    return set_array(variant, velmo_variant_type_int32_array, elements, count, copy);
}

bool velmo_variant_set_double_array(velmo_variant* variant, const double* elements, uint32_t count, bool copy)
{
    return set_array(variant, velmo_variant_type_double_array, elements, count, copy);
}

bool velmo_variant_set_bool_array(velmo_variant* variant, const bool* elements, uint32_t count, bool copy)
{
    return set_array(variant, velmo_variant_type_bool_array, elements, count, copy);
}

bool velmo_variant_get_int32(const velmo_variant* variant, int32_t* value)
{
    if (variant->type != velmo_variant_type_int32)
        return false;
    *value = variant->value.as_int32;
    return true;
}

bool velmo_variant_get_double(const velmo_variant* variant, double* value)
{
    if (variant->type != velmo_variant_type_double)
        return false;
    *value = variant->value.as_double;
    return true;
}

bool velmo_variant_get_bool(const velmo_variant* variant, bool* value)
{
    if (variant->type != velmo_variant_type_bool)
        return false;
    *value = variant->value.as_bool;
    return true;
}

bool velmo_variant_get_int32_array(const velmo_variant* variant, const int32_t** elements, uint32_t* count)
{
    return get_array(variant, velmo_variant_type_int32_array, elements, count);
}

bool velmo_variant_get_double_array(const velmo_variant* variant, const double** elements, uint32_t* count)
{
    return get_array(variant, velmo_variant_type_double_array, elements, count);
}

bool velmo_variant_get_bool_array(const velmo_variant* variant, const bool** elements, uint32_t* count)
{
    return get_array(variant, velmo_variant_type_bool_array, elements, count);
}

velmo_variant_type velmo_variant_get_type(const velmo_variant* variant)
{
    return variant->type;
}

uint32_t velmo_variant_get_array_size(const velmo_variant* variant)
{
    return variant->array_size;
}

// For an array, this is the size of one element, and for a scalar the size of the value. Type none
// gives 0.
uint32_t velmo_variant_get_element_size(const velmo_variant* variant)
{
    switch (variant->type)
    {
    case velmo_variant_type_int32:
    case velmo_variant_type_int32_array: return sizeof(int32_t);
    case velmo_variant_type_double:
    case velmo_variant_type_double_array: return sizeof(double);
    case velmo_variant_type_bool:
    case velmo_variant_type_bool_array: return sizeof(bool);
    default: return 0;
    }
}

bool velmo_variant_assign(velmo_variant* variant, const velmo_variant* source)
{
    // A shallow copy that refers to the elements of `source`. As `replace_value` copies them
    // before it releases anything, a variant can be assigned to itself. A source with elements but
    // no allocator can't be copied.
    velmo_variant borrowed = *source;
    borrowed.owns_array = false;
    return replace_value(variant, borrowed, true);
}

bool velmo_variant_compare(const velmo_variant* variant, const velmo_variant* other)
{
    if (variant->type != other->type)
        return false;
    switch (variant->type)
    {
    case velmo_variant_type_int32: return variant->value.as_int32 == other->value.as_int32;
    // Follows the rules for doubles: 0.0 equals -0.0, and NaN doesn't equal itself.
    case velmo_variant_type_double: return variant->value.as_double == other->value.as_double;
    case velmo_variant_type_bool: return variant->value.as_bool == other->value.as_bool;
    default:
        // Type none also ends up here, and two empty variants are equal because both sizes are 0.
        // Elements are compared byte by byte, so 0.0 and -0.0 differ inside arrays. The size check
        // keeps null pointers away from `memcmp`.
        return variant->array_size == other->array_size &&
               (variant->array_size == 0 || std::memcmp(variant->array, other->array, array_bytes(variant)) == 0);
    }
}
