// Reads values from the JSON tree of a project. You don't have to check a value before you pass it to these functions.
// If it is null or has the wrong type, they return null, false or an error.
#pragma once

#include "mixer/velmo_names.h"
#include "project/json.h"
#include "project/velmo_element_uuid.h"

#include <cstdint>

/// Whether a list may be missing in a project.
enum class velmo_presence
{
    required,
    omittable,
    nullable ///< The list may be missing or null.
};

/// Returns the first member with this name, or null if there is none.
const json_value* velmo_serializer_find_json_value(const json_value* object, const char* key);

const char* velmo_serializer_json_value_to_string(const json_value* value);
[[nodiscard]] bool velmo_serializer_json_value_to_int64(const json_value* value, int64_t* number);
[[nodiscard]] bool velmo_serializer_json_value_to_double(const json_value* value, double* number);
/// Errors: velmo_error_invalidinput.
[[nodiscard]] velmo_result velmo_serializer_json_value_to_uuid(const json_value* value, velmo_uuid* uuid);
/// Errors: velmo_error_invalidinput.
[[nodiscard]] velmo_result velmo_serializer_parse_effect_parameter(const json_value* object,
                                                                   velmo_effect_parameter* parameter);

const char* velmo_serializer_find_json_string(const json_value* object, const char* key);
[[nodiscard]] bool velmo_serializer_find_json_double(const json_value* object, const char* key, double* number);

/// Reads an integer. Returns false if it is less than `low` or greater than `high`. If it is too large for `Integer`,
/// only its lower bits are stored.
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

/// Reads the optional member "uuid". If it is missing or isn't a string, returns velmo_success, and `uuid` doesn't
/// change. Returns velmo_error_invalidinput if the string isn't a valid UUID.
[[nodiscard]] velmo_result velmo_serializer_get_uuid(const json_value* object, velmo_uuid* uuid);

/// Finds the element of `list` that `value` refers to. `value` is the index or the UUID of this element. Returns the
/// position of the element, counted from 1, or 0 if it doesn't exist.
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

/// Like velmo_serializer_resolve_reference(), but the reference is the member `key` of an object.
template <typename T>
uint32_t velmo_serializer_resolve_object_reference(const json_value* object, const char* key,
                                                   const velmo_vector<T>& list)
{
    return velmo_serializer_resolve_reference(velmo_serializer_find_json_value(object, key), list);
}

/// Returns null if the array is empty, or if the value isn't an array.
const json_item* velmo_serializer_find_first_element(const json_value* array);

/// Calls `read(const json_value*)` for each element of the array `key`, until a call returns an error. Returns
/// velmo_success if the array is missing and `presence` allows this.
/// Errors: velmo_error_invalidinput (the member isn't an array, or the array is empty), and the errors of `read`.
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
