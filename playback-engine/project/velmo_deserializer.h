// Reads the values of a parsed project. Null stands for a value that isn't there, and any value may be asked for any
// type: the answer is then null or false.
#pragma once

#include "mixer/velmo_names.h"
#include "project/json.h"
#include "project/velmo_element_uuid.h"

#include <cstdint>

/// What may stand in the place of a list.
enum class velmo_presence
{
    required,
    omittable, ///< Nothing.
    nullable   ///< Nothing, or null.
};

/// The first member of that name.
const json_value* velmo_serializer_find_json_value(const json_value* object, const char* key);

const char* velmo_serializer_json_value_to_string(const json_value* value);
[[nodiscard]] bool velmo_serializer_json_value_to_int64(const json_value* value, int64_t* number);
[[nodiscard]] bool velmo_serializer_json_value_to_double(const json_value* value, double* number);
/// Errors: invalidinput.
[[nodiscard]] velmo_result velmo_serializer_json_value_to_uuid(const json_value* value, velmo_uuid* uuid);
/// Errors: invalidinput.
[[nodiscard]] velmo_result velmo_serializer_parse_effect_parameter(const json_value* object,
                                                                   velmo_effect_parameter* parameter);

const char* velmo_serializer_find_json_string(const json_value* object, const char* key);
[[nodiscard]] bool velmo_serializer_find_json_double(const json_value* object, const char* key, double* number);

/// An integer from `low` to `high`, of which `number` takes the low bits.
template <typename Integer>
[[nodiscard]] bool velmo_serializer_find_json_integer(const json_value* object, const char* key, Integer* number,
                                                      int64_t low = INT64_MIN, int64_t high = INT64_MAX)
{
    int64_t found = 0;
    if (!velmo_serializer_json_value_to_int64(velmo_serializer_find_json_value(object, key), &found) || found < low ||
        found > high)
        return false;
    *number = static_cast<Integer>(found);
    return true;
}

/// Reads the member "uuid" if that is a string. Errors: invalidinput.
[[nodiscard]] velmo_result velmo_serializer_get_uuid(const json_value* object, velmo_uuid* uuid);

/// The 1-based position of the element that the value names, by index or by UUID; else 0.
template <typename T>
uint32_t velmo_serializer_resolve_reference(const json_value* value, const velmo_vector<T>& list)
{
    if (int64_t index = 0; velmo_serializer_json_value_to_int64(value, &index))
        return velmo_vector_find_at(&list, index) ? static_cast<uint32_t>(index) + 1 : 0;
    velmo_uuid uuid;
    if (velmo_serializer_json_value_to_uuid(value, &uuid) != velmo_success)
        return 0;
    return velmo_find_position(list, [&](const T& element) { return *velmo_get_uuid(element) == uuid; });
}

/// The same for a member.
template <typename T>
uint32_t velmo_serializer_resolve_object_reference(const json_value* object, const char* key,
                                                   const velmo_vector<T>& list)
{
    return velmo_serializer_resolve_reference(velmo_serializer_find_json_value(object, key), list);
}

/// Null for what is no array, as for an empty one.
const json_item* velmo_serializer_find_first_element(const json_value* array);

/// Calls `read(const json_value*)` for each element of a member until one fails. Errors: invalidinput (no array, or an
/// empty one), those of `read`.
template <typename Read>
[[nodiscard]] velmo_result velmo_serializer_read_array(const json_value* object, const char* key,
                                                       velmo_presence presence, Read read)
{
    const json_value* array = velmo_serializer_find_json_value(object, key);
    if (array ? presence == velmo_presence::nullable && array->type == json_type_null
              : presence != velmo_presence::required)
        return velmo_success;

    const json_item* element = velmo_serializer_find_first_element(array);
    velmo_result result = element ? velmo_success : velmo_error_invalidinput;
    for (; element && result == velmo_success; element = element->next)
        result = read(&element->value);
    return result;
}
