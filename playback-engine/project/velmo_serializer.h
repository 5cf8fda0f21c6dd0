// Writes a JSON text without white space. Commas are added automatically. If a function fails, the error is stored in
// `result`, and all further calls do nothing. So the callers only have to check `result` at the end. They must hold the
// mixer lock.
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
    uint32_t flags; ///< If `velmo_serialization_flag_indices` isn't set, the mixer must have a UUID generator.
    velmo_result result;
};

/// Stores `result` as the error, unless an earlier error is already stored. Does nothing if `result` is velmo_success.
void velmo_serializer_fail(velmo_serializer* out, velmo_result result);

inline bool velmo_serializer_writes_indices(const velmo_serializer* out)
{
    return (out->flags & velmo_serialization_flag_indices) != 0;
}

/// Appends the text without changing it. Doesn't add quotation marks, commas or escapes.
void velmo_serializer_append_string(velmo_serializer* out, std::string_view text);

// These functions write a value. `key` is the name of the member. It is null for the root, and for elements of an
// array.

/// Writes the key, and then `beginning`, which is the first part of the value.
void velmo_serializer_begin_value(velmo_serializer* out, const char* key, std::string_view beginning);
void velmo_serializer_append_json_string(velmo_serializer* out, const char* key, std::string_view text);
void velmo_serializer_append_int64(velmo_serializer* out, const char* key, int64_t value);
/// If the value isn't finite, stores velmo_error_invalidinput in `out->result`, and writes nothing.
void velmo_serializer_append_double(velmo_serializer* out, const char* key, double value);
void velmo_serializer_append_effect_parameter(velmo_serializer* out, const char* key, velmo_effect_parameter parameter);

/// These two functions write the UUID of an element, and a reference to an element. An element without a UUID gets one
/// now. If `out->flags` contains velmo_serialization_flag_indices, UUIDs aren't used: the first function writes
/// nothing, and the second one writes the index.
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

/// Writes a reference to the element at `index`. If there is no such element, stores `not_found` in `out->result`.
template <typename T>
void velmo_serializer_append_reference(velmo_serializer* out, const char* key, const velmo_vector<T>& list,
                                       int64_t index, velmo_result not_found = velmo_error_unknown)
{
    if (T* element = velmo_vector_find_at(&list, index))
        velmo_serializer_append_object_reference(out, key, static_cast<uint32_t>(index), velmo_get_uuid(*element));
    else
        velmo_serializer_fail(out, not_found);
}

/// Writes an object. `write()` has to write the members.
template <typename Write>
void velmo_serializer_append_object(velmo_serializer* out, const char* key, Write write)
{
    velmo_serializer_begin_value(out, key, "{");
    write();
    velmo_serializer_append_string(out, "}");
}

/// Writes an array. `write(element)` has to write each element. If the list is empty, writes nothing, because an empty
/// array can't be loaded.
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

/// Writes an array of objects. `write(out, element)` has to write the members of each object.
template <typename List, typename Write>
void velmo_object_array_serialize(velmo_serializer* out, const char* key, List&& list, Write write)
{
    velmo_serializer_append_array(out, key, list,
                                  [&](auto& element)
                                  { velmo_serializer_append_object(out, nullptr, [&] { write(out, element); }); });
}
