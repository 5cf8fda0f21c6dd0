// Returns a pointer to the UUID of an element. Some lists of the mixer contain the elements themselves, others contain
// pointers to them. This function works for both kinds.
#pragma once

#include "runtime/velmo_uuid.h"

#include <type_traits>

template <typename Element>
auto* velmo_get_uuid(Element& element)
{
    if constexpr (std::is_pointer_v<Element>)
        return &element->uuid;
    else
        return &element.uuid;
}
