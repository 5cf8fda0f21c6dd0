// Functions for the names of buses, generators, themes and other elements of the mixer. A valid name has 1 to 31 bytes
// and doesn't contain '/'.
#pragma once

#include "runtime/velmo_utilities.h"
#include "runtime/velmo_vector.h"

#include <cstdint>
#include <cstring>

/// Copies a name, and cuts it off if it is too long. `destination` must have room for `velmo_name_capacity` bytes.
inline void velmo_copy_name(char* destination, const char* name)
{
    const size_t length = strnlen(name, velmo_name_capacity - 1);
    std::memcpy(destination, name, length);
    destination[length] = '\0';
}

/// Returns the position of the first element for which `matches` returns true, counted from 1, or 0 if there is none.
template <typename T, typename Predicate>
uint32_t velmo_find_position(const velmo_vector<T>& list, Predicate matches)
{
    for (uint32_t index = 0; index < list.size; ++index)
        if (matches(list[index]))
            return index + 1;
    return 0;
}

/// Returns the position of the element with this name, counted from 1, or 0 if there is none.
template <typename T>
uint32_t velmo_find_by_name(const velmo_vector<T>& list, const char* name)
{
    if (!velmo_is_valid_name(name))
        return 0;
    return velmo_find_position(list, [name](const T& element) { return std::strcmp(element.name, name) == 0; });
}

/// Returns the position of the element with this address, counted from 1, or 0 if it isn't in the list.
template <typename T>
uint32_t velmo_find_by_handle(const velmo_vector<T>& list, const T* handle)
{
    return velmo_find_position(list, [handle](const T& element) { return &element == handle; });
}

/// Returns the element with this name, or null if there is none.
template <typename T>
T* velmo_find_element(const velmo_vector<T>& list, const char* name)
{
    return velmo_vector_find_at(&list, int64_t{velmo_find_by_name(list, name)} - 1);
}

/// Converts a position that is counted from 1 to an index that is counted from 0. Returns `not_found` if the position
/// is 0. Errors: velmo_error_invalidinput (`index` is null).
inline velmo_result velmo_position_to_index(uint32_t position, velmo_result not_found, uint32_t* index)
{
    if (!index)
        return velmo_error_invalidinput;
    *index = position ? position - 1 : 0;
    return position ? velmo_success : not_found;
}

/// Copies the name of the element at `index`. Errors: velmo_error_invalidinput.
template <typename T>
velmo_result velmo_get_element_name(const velmo_vector<T>& list, uint32_t index, char* name)
{
    if (!name || index >= list.size)
        return velmo_error_invalidinput;
    velmo_copy_name(name, list[index].name);
    return velmo_success;
}

/// Errors: velmo_error_invalidinput, velmo_error_duplicate (even if the element itself already has the new name),
/// `not_found` (no element is called `name`).
template <typename T>
velmo_result velmo_rename_element(velmo_vector<T>& list, const char* name, const char* new_name, velmo_result not_found)
{
    if (!velmo_is_valid_name(name) || !velmo_is_valid_name(new_name))
        return velmo_error_invalidinput;
    if (velmo_find_by_name(list, new_name))
        return velmo_error_duplicate;
    T* element = velmo_find_element(list, name);
    if (!element)
        return not_found;
    velmo_copy_name(element->name, new_name);
    return velmo_success;
}
