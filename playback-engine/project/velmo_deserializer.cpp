/*
 * Looks up members in a parsed JSON tree and converts them to strings, numbers, UUIDs and effect
 * parameters. The functions build on each other: a lookup returns null if the member is missing,
 * and the conversions turn null or a wrong type into a failure. Callers can therefore chain them
 * and check only the last result. Nothing here changes the tree, and returned strings and values
 * point into it, so the tree must outlive them.
 */
#include "project/velmo_deserializer.h"

#include "project/base64.h"
#include "runtime/velmo_number_text.h"

#include <cmath>
#include <string_view>

namespace
{

constexpr size_t longest_uuid_text = 31;

// The check for null and for the type is made here once, for strings as well as numbers.
const json_text* get_text(const json_value* value, json_type type)
{
    return value && value->type == type ? &json_get_text(*value) : nullptr;
}

} // namespace

const json_value* velmo_serializer_find_json_value(const json_value* object, const char* key)
{
    if (!object || object->type != json_type_object)
        return nullptr;
    // Names must match exactly, including their length and case. For {"a":1,"a":2}, the key "a"
    // gives 1.
    for (const json_item* member = json_get_list(*object).first; member; member = member->next)
        if (std::string_view(member->name.text, member->name.length) == key)
            return &member->value;
    return nullptr;
}

const char* velmo_serializer_json_value_to_string(const json_value* value)
{
    const json_text* string = get_text(value, json_type_string);
    return string ? string->text : nullptr;
}

bool velmo_serializer_json_value_to_int64(const json_value* value, int64_t* number)
{
    const json_text* text = get_text(value, json_type_number);
    // This converter reports success with 0, whereas the one for double returns true. Don't make
    // the two comparisons alike.
    return text && velmo_convert_string_to_int64(text->text, number, static_cast<int>(text->length)) == 0;
}

bool velmo_serializer_json_value_to_double(const json_value* value, double* number)
{
    const json_text* text = get_text(value, json_type_number);
    return text && velmo_convert_string_to_double(text->text, number, static_cast<int>(text->length));
}

velmo_result velmo_serializer_json_value_to_uuid(const json_value* value, velmo_uuid* uuid)
{
    const json_text* text = get_text(value, json_type_string);
    velmo_uuid_bytes bytes;
    // Goes in as the capacity and comes out as the number of decoded bytes. The comparison at the
    // end of the condition refuses a text that is too short, and `uuid` is assigned only after all
    // checks have passed.
    size_t length = bytes.size();
    if (!text || text->length > longest_uuid_text ||
        base64_decode(text->text, text->length, bytes.data(), &length) != velmo_success || length != bytes.size())
        return velmo_error_invalidinput;
    *uuid = bytes;
    return velmo_success;
}

velmo_result velmo_serializer_parse_effect_parameter(const json_value* object, velmo_effect_parameter* parameter)
{
    *parameter = {};
    velmo_parameter_value& value = parameter->value;
    if (!velmo_serializer_find_json_integer(object, "type", &parameter->type, 0, velmo_parameter_type_bool))
        return velmo_error_invalidinput;

    // The type decides how the value is read. A bool is stored as a number from 0 to 255, so the
    // JSON words true and false are refused. A double must be finite.
    bool is_read = false;
    if (parameter->type == velmo_parameter_type_double)
        is_read =
            velmo_serializer_find_json_double(object, "value", &value.as_double) && std::isfinite(value.as_double);
    else if (parameter->type == velmo_parameter_type_int32)
        is_read = velmo_serializer_find_json_integer(object, "value", &value.as_int32);
    else
        is_read = velmo_serializer_find_json_integer(object, "value", &value.as_bool, 0, UINT8_MAX);
    return is_read ? velmo_success : velmo_error_invalidinput;
}

const char* velmo_serializer_find_json_string(const json_value* object, const char* key)
{
    return velmo_serializer_json_value_to_string(velmo_serializer_find_json_value(object, key));
}

bool velmo_serializer_find_json_double(const json_value* object, const char* key, double* number)
{
    return velmo_serializer_json_value_to_double(velmo_serializer_find_json_value(object, key), number);
}

velmo_result velmo_serializer_get_uuid(const json_value* object, velmo_uuid* uuid)
{
    const json_value* value = velmo_serializer_find_json_value(object, "uuid");
    return get_text(value, json_type_string) ? velmo_serializer_json_value_to_uuid(value, uuid) : velmo_success;
}

const json_item* velmo_serializer_find_first_element(const json_value* array)
{
    // Null means either an empty array or no array. A caller that must tell them apart has to
    // check the type itself, as the loading of bus slots does.
    return array && array->type == json_type_array ? json_get_list(*array).first : nullptr;
}
