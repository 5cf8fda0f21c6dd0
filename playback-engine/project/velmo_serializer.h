// Writes JSON straight into a text, without blanks. Commas set themselves. The first failure stays in `result`, and
// after it nothing is written, so those who describe an element needn't check. The caller holds the mixer lock.
#pragma once

#include "project/velmo_element_uuid.h"
#include "runtime/velmo_vector.h"
#include "velmo_project.h"

#include <cstdint>
#include <string_view>
#include <type_traits>

struct velmo_serializer
{
    velmo_mixer* mixer;
    velmo_vector<char>* text;
    uint32_t flags; ///< Unless they ask for indices, the mixer has a UUID generator.
    velmo_result result;
};

/// Success changes nothing.
void velmo_serializer_fail(velmo_serializer* out, velmo_result result);

inline bool velmo_serializer_writes_indices(const velmo_serializer* out)
{
    return (out->flags & velmo_serialization_flag_indices) != 0;
}

/// As it is.
void velmo_serializer_append_string(velmo_serializer* out, std::string_view text);

// Values. `key` names the member; null is for the root and for an element of an array.

/// Begins a value with that text.
void velmo_serializer_begin_value(velmo_serializer* out, const char* key, std::string_view beginning);
void velmo_serializer_append_json_string(velmo_serializer* out, const char* key, std::string_view text);
void velmo_serializer_append_int64(velmo_serializer* out, const char* key, int64_t value);
/// Fails with invalidinput for what isn't finite.
void velmo_serializer_append_double(velmo_serializer* out, const char* key, double value);
void velmo_serializer_append_effect_parameter(velmo_serializer* out, const char* key, velmo_effect_parameter parameter);

/// The member "uuid", unless indices are written. An element that has none gets one, here and when it is referred to.
void velmo_serializer_append_uuid(velmo_serializer* out, velmo_uuid* uuid);
void velmo_serializer_append_object_reference(velmo_serializer* out, const char* key, uint32_t index, velmo_uuid* uuid);

template <typename Number>
void velmo_serializer_append_number(velmo_serializer* out, const char* key, Number value)
{
    if constexpr (std::is_floating_point_v<Number>)
        velmo_serializer_append_double(out, key, value);
    else
        velmo_serializer_append_int64(out, key, value);
}

template <typename Number>
void velmo_serializer_append_unless_zero(velmo_serializer* out, const char* key, Number value)
{
    if (value != 0)
        velmo_serializer_append_number(out, key, value);
}

/// Fails with `not_found` for an index beyond the list.
template <typename T>
void velmo_serializer_append_reference(velmo_serializer* out, const char* key, const velmo_vector<T>& list,
                                       int64_t index, velmo_result not_found = velmo_error_unknown)
{
    if (T* element = velmo_vector_find_at(&list, index))
        velmo_serializer_append_object_reference(out, key, static_cast<uint32_t>(index), velmo_get_uuid(*element));
    else
        velmo_serializer_fail(out, not_found);
}

/// `write()` appends the members.
template <typename Write>
void velmo_serializer_append_object(velmo_serializer* out, const char* key, Write write)
{
    velmo_serializer_begin_value(out, key, "{");
    write();
    velmo_serializer_append_string(out, "}");
}

/// `write(element)` appends each element. An empty list is left out, since the readers refuse one.
template <typename List, typename Write>
void velmo_serializer_append_array(velmo_serializer* out, const char* key, List&& list, Write write)
{
    if (list.begin() == list.end())
        return;
    velmo_serializer_begin_value(out, key, "[");
    for (auto&& element : list)
        write(element);
    velmo_serializer_append_string(out, "]");
}

/// The same for a list of objects: `write(out, element)` appends the members of each.
template <typename List, typename Write>
void velmo_object_array_serialize(velmo_serializer* out, const char* key, List&& list, Write write)
{
    velmo_serializer_append_array(out, key, list,
                                  [&](auto& element)
                                  { velmo_serializer_append_object(out, nullptr, [&] { write(out, element); }); });
}
