// The engine's growable array.
//
// Elements are moved with memmove and never constructed or zeroed: they hold no pointers into themselves, and every
// operation that can grow the vector invalidates pointers to its elements. Not synchronised. A zeroed vector is empty
// and may be read, cleared and destroyed.
#pragma once

#include "velmo_tables.h"

#include <cstdint>
#include <cstring>
#include <type_traits>

template <typename T>
struct velmo_vector
{
    const velmo_memory_functions* memory_functions; ///< Not owned; outlives the vector.
    void (*destroy_element)(T*);                    ///< Called for every element that leaves the vector; may be null.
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

/// The capacity that a vector grows to for `count` elements: `count` at first, then by doubling.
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

/// No bounds check.
template <typename T>
T* velmo_vector_get(const velmo_vector<T>* vector, uint32_t index)
{
    return vector->data + index;
}

/// Null for an index beyond the vector, and so for a negative one.
template <typename T>
T* velmo_vector_find_at(const velmo_vector<T>* vector, int64_t index)
{
    return static_cast<uint64_t>(index) < vector->size ? vector->data + index : nullptr;
}

/// For one of the vector's elements, or its end.
template <typename T>
uint32_t velmo_vector_index_of(const velmo_vector<T>* vector, const std::type_identity_t<T>* element)
{
    return static_cast<uint32_t>(element - vector->data);
}

/// Null when the vector is empty.
template <typename T>
T* velmo_vector_front(const velmo_vector<T>* vector)
{
    return vector->size == 0 ? nullptr : vector->data;
}

/// Null when the vector is empty.
template <typename T>
T* velmo_vector_back(const velmo_vector<T>* vector)
{
    return vector->size == 0 ? nullptr : vector->data + (vector->size - 1);
}

/// Grows the storage to exactly `count` elements unless it holds as many already. False, with nothing changed, when
/// memory runs out or the storage would reach 4 GiB.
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

/// Like velmo_vector_reserve, but by doubling: for room that is asked for again and again.
template <typename T>
[[nodiscard]] bool velmo_vector_grow(velmo_vector<T>* vector, uint64_t count)
{
    return count <= vector->capacity ||
           velmo_vector_reserve(vector, velmo_vector_grown_capacity(vector->capacity, count));
}

/// Destroys and removes `count` elements from `index` on; does nothing when they reach past the end. The destroy
/// callback still finds the vector whole.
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

/// Destroys and removes the elements that `matches` accepts.
template <typename T, typename Predicate>
void velmo_vector_erase_if(velmo_vector<T>* vector, Predicate matches)
{
    for (uint32_t index = vector->size; index-- > 0;)
        if (matches(vector->data[index]))
            velmo_vector_erase(vector, index);
}

/// New elements are uninitialised; the storage never shrinks. False, with nothing changed, when memory runs out.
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

/// Opens `count` uninitialised elements at `index` (at most the size) and returns the first. Null, with nothing
/// changed, when `count` is 0 or memory runs out.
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

/// Inserts a copy of `*element`, which may be one of the vector's own. Null for a null element or without memory.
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

/// velmo_vector_push_back for a value: `velmo_vector_append(&notes, {key, velocity})`.
template <typename T>
[[nodiscard]] T* velmo_vector_append(velmo_vector<T>* vector, const std::type_identity_t<T>& element)
{
    return velmo_vector_push_back(vector, &element);
}

/// Appends `count` elements that lie outside the vector. False, with nothing changed, when memory runs out.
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
