// A growable array, which the engine uses instead of std::vector.
//
// Elements are moved with memmove, so they can't contain pointers into themselves. New elements aren't initialised.
// Every function that can enlarge the vector invalidates pointers to its elements. Not thread-safe. If all members of
// the structure are zero, it is an empty vector, which can be read, cleared and destroyed.
#pragma once

#include "velmo_tables.h"

#include <cstdint>
#include <cstring>
#include <type_traits>

template <typename T>
struct velmo_vector
{
    const velmo_memory_functions* memory_functions; ///< Not owned. Must outlive the vector.
    /// Called for each element that is removed from the vector. May be null.
    void (*destroy_element)(T*);
    T* data;
    uint32_t size;
    uint32_t capacity;
    uint16_t element_size;

    T* begin() { return data; }
    T* end() { return data + size; }
    const T* begin() const { return data; }
    const T* end() const { return data + size; }
    T& operator[](uint32_t index) { return data[index]; }
    const T& operator[](uint32_t index) const { return data[index]; }
};

/// Returns the new capacity of a vector that needs room for `count` elements. The first time, this is exactly `count`.
/// Later, the capacity is doubled until it is large enough.
constexpr uint64_t velmo_vector_grown_capacity(uint32_t capacity, uint64_t count)
{
    uint64_t grown = capacity == 0 ? count : capacity;
    while (grown < count)
        grown *= 2;
    return grown;
}

template <typename T>
void velmo_vector_initialize(velmo_vector<T>* vector, const velmo_memory_functions* memory,
                             std::type_identity_t<void (*)(T*)> destroy_element = nullptr)
{
    static_assert(std::is_trivially_copyable_v<T>, "elements are moved with memmove");
    static_assert(sizeof(T) <= UINT16_MAX, "the element size has 16 bits");
    *vector = {memory, destroy_element, nullptr, 0, 0, sizeof(T)};
}

template <typename T>
uint16_t velmo_vector_element_size(const velmo_vector<T>* vector)
{
    return vector->element_size;
}

template <typename T>
uint32_t velmo_vector_size(const velmo_vector<T>* vector)
{
    return vector->size;
}

template <typename T>
uint32_t velmo_vector_capacity(const velmo_vector<T>* vector)
{
    return vector->capacity;
}

/// Doesn't check the index.
template <typename T>
T* velmo_vector_get(const velmo_vector<T>* vector, uint32_t index)
{
    return vector->data + index;
}

/// Returns null if the index is negative or too large.
template <typename T>
T* velmo_vector_find_at(const velmo_vector<T>* vector, int64_t index)
{
    return static_cast<uint64_t>(index) < vector->size ? vector->data + index : nullptr;
}

/// `element` must point to an element of the vector, or to its end.
template <typename T>
uint32_t velmo_vector_index_of(const velmo_vector<T>* vector, const std::type_identity_t<T>* element)
{
    return static_cast<uint32_t>(element - vector->data);
}

template <typename T>
T* velmo_vector_front(const velmo_vector<T>* vector)
{
    return vector->size == 0 ? nullptr : vector->data;
}

template <typename T>
T* velmo_vector_back(const velmo_vector<T>* vector)
{
    return vector->size == 0 ? nullptr : vector->data + (vector->size - 1);
}

/// Increases the capacity to exactly `count` elements, unless it is already larger. Returns false and changes nothing
/// if memory runs out, or if the vector would need 4 GiB or more.
template <typename T>
[[nodiscard]] bool velmo_vector_reserve(velmo_vector<T>* vector, uint64_t count)
{
    if (count <= vector->capacity)
        return true;
    if (count > UINT32_MAX / sizeof(T))
        return false;

    const velmo_memory_functions* memory = vector->memory_functions;
    void* storage = vector->data ? memory->realloc(vector->data, count * sizeof(T), memory->user_data)
                                 : memory->malloc(count * sizeof(T), memory->user_data);
    if (!storage)
        return false;
    vector->data = static_cast<T*>(storage);
    vector->capacity = static_cast<uint32_t>(count);
    return true;
}

/// Like velmo_vector_reserve, but if the vector has to grow, its capacity is doubled until `count` elements fit. Use
/// this function if a vector grows again and again.
template <typename T>
[[nodiscard]] bool velmo_vector_grow(velmo_vector<T>* vector, uint64_t count)
{
    return count <= vector->capacity ||
           velmo_vector_reserve(vector, velmo_vector_grown_capacity(vector->capacity, count));
}

/// Removes `count` elements, beginning at `index`. If there are fewer than `count` elements from `index` on, does
/// nothing. While `destroy_element` is called, all elements are still in the vector.
template <typename T>
void velmo_vector_erase(velmo_vector<T>* vector, uint32_t index, uint32_t count = 1)
{
    if (count == 0 || uint64_t{index} + count > vector->size)
        return;
    if (vector->destroy_element)
        for (uint32_t i = index; i < index + count; ++i)
            vector->destroy_element(vector->data + i);
    std::memmove(vector->data + index, vector->data + index + count, (vector->size - index - count) * sizeof(T));
    vector->size -= count;
}

template <typename T, typename Predicate>
void velmo_vector_erase_if(velmo_vector<T>* vector, Predicate matches)
{
    for (uint32_t index = vector->size; index-- > 0;)
        if (matches(vector->data[index]))
            velmo_vector_erase(vector, index);
}

/// New elements aren't initialised. The capacity never shrinks. Returns false and changes nothing if memory runs out.
template <typename T>
[[nodiscard]] bool velmo_vector_resize(velmo_vector<T>* vector, uint32_t count)
{
    if (!velmo_vector_grow(vector, count))
        return false;
    if (count < vector->size)
        velmo_vector_erase(vector, count, vector->size - count);
    vector->size = count;
    return true;
}

/// Inserts `count` uninitialised elements before the element at `index`, and returns the first of them. `index` may
/// also be the size of the vector. Returns null and changes nothing if `count` is 0, or if memory runs out.
template <typename T>
[[nodiscard]] T* velmo_vector_insert(velmo_vector<T>* vector, uint32_t index, uint32_t count = 1)
{
    if (count == 0 || !velmo_vector_grow(vector, uint64_t{vector->size} + count))
        return nullptr;
    T* first = vector->data + index;
    if (index < vector->size)
        std::memmove(first + count, first, (vector->size - index) * sizeof(T));
    vector->size += count;
    return first;
}

/// Inserts a copy of `*element`, which may belong to the same vector. Returns null if `element` is null, or if memory
/// runs out.
template <typename T>
[[nodiscard]] T* velmo_vector_insert_copy(velmo_vector<T>* vector, uint32_t index,
                                          const std::type_identity_t<T>* element)
{
    if (!element)
        return nullptr;
    const T copy = *element;
    T* place = velmo_vector_insert(vector, index);
    if (place)
        *place = copy;
    return place;
}

template <typename T>
[[nodiscard]] T* velmo_vector_push_back(velmo_vector<T>* vector, const std::type_identity_t<T>* element)
{
    return velmo_vector_insert_copy(vector, vector->size, element);
}

template <typename T>
[[nodiscard]] T* velmo_vector_push_front(velmo_vector<T>* vector, const std::type_identity_t<T>* element)
{
    return velmo_vector_insert_copy(vector, 0, element);
}

/// Like velmo_vector_push_back, but takes a value instead of a pointer: `velmo_vector_append(&notes, {key, velocity})`.
template <typename T>
[[nodiscard]] T* velmo_vector_append(velmo_vector<T>* vector, const std::type_identity_t<T>& element)
{
    return velmo_vector_push_back(vector, &element);
}

/// Appends a copy of `count` elements, which mustn't belong to the same vector. Returns false and changes nothing if
/// memory runs out.
template <typename T>
[[nodiscard]] bool velmo_vector_append_range(velmo_vector<T>* vector, const T* elements, uint32_t count)
{
    if (count == 0)
        return true;
    T* first = velmo_vector_insert(vector, vector->size, count);
    if (first)
        std::memcpy(first, elements, count * sizeof(T));
    return first != nullptr;
}

template <typename T>
void velmo_vector_pop_back(velmo_vector<T>* vector)
{
    if (vector->size > 0)
        velmo_vector_erase(vector, vector->size - 1);
}

template <typename T>
void velmo_vector_pop_front(velmo_vector<T>* vector)
{
    velmo_vector_erase(vector, 0);
}

template <typename T>
void velmo_vector_clear(velmo_vector<T>* vector, bool release_storage = false)
{
    velmo_vector_erase(vector, 0, vector->size);
    if (release_storage && vector->data)
    {
        vector->memory_functions->free(vector->data, vector->memory_functions->user_data);
        vector->data = nullptr;
        vector->capacity = 0;
    }
}

template <typename T>
void velmo_vector_destroy(velmo_vector<T>* vector)
{
    velmo_vector_clear(vector, true);
    vector->element_size = 0;
}
