// The UUID of an element of one of the mixer's lists, some of which hold their records by pointer.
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
