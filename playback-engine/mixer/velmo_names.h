// The names of the mixer's elements: 1 to 31 characters without '/', compared exactly.
#pragma once

#include "runtime/velmo_utilities.h"
#include "runtime/velmo_vector.h"

#include <cstdint>
#include <cstring>

/// `destination` has room for `velmo_name_capacity` bytes; a longer name is cut.
inline void velmo_copy_name(char* destination, const char* name)
{
    const size_t length = strnlen(name, velmo_name_capacity - 1);
    std::memcpy(destination, name, length);
    destination[length] = '\0';
}

/// The 1-based position of the first element that matches, or 0.
template <typename T, typename Predicate>
uint32_t velmo_find_position(const velmo_vector<T>& list, Predicate matches)
{
    for (uint32_t index = 0; index < list.size; ++index)
        if (matches(list[index]))
            return index + 1;
    return 0;
}

/// The 1-based position of the element with the `name`, or 0. An invalid name matches nothing.
template <typename T>
uint32_t velmo_find_by_name(const velmo_vector<T>& list, const char* name)
{
    if (!velmo_is_valid_name(name))
        return 0;
    return velmo_find_position(list, [name](const T& element) { return std::strcmp(element.name, name) == 0; });
}
