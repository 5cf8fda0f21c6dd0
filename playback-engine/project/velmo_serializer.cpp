/*
 * Turns values into compact JSON, which is appended piece by piece to the vector of the
 * serializer. Values start with velmo_serializer_begin_value, which looks at the last character
 * written to decide whether a comma is needed, so no nesting state is kept. All text passes
 * through velmo_serializer_append_string, which stops writing once an error is stored. Missing
 * UUIDs are created while writing, so saving can change elements of the mixer.
 */
#include "project/velmo_serializer.h"

#include "mixer/velmo_mixer.h"
#include "project/base64.h"
#include "runtime/velmo_number_text.h"

#include <cfloat>
#include <cmath>

namespace
{

void append_character(velmo_serializer* out, char character)
{
    // The two strings run in parallel. A tab is at place 3 of `escaped`, so it is written as a
    // backslash and the `t` at place 3 of `letters`.
    constexpr std::string_view escaped = "\"\\\b\t\n\f\r";
    constexpr std::string_view letters = "\"\\btnfr";
    constexpr std::string_view digits = "0123456789abcdef";

    // Where char is signed, the bytes of UTF-8 characters from 0x80 on would be negative and count
    // as control characters.
    const auto code = static_cast<uint8_t>(character);
    if (const size_t found = escaped.find(character); found != escaped.npos)
    {
        const char escape[] = {'\\', letters[found]};
        velmo_serializer_append_string(out, {escape, sizeof escape});
    }
    else if (code < ' ')
    {
        const char escape[] = {'\\', 'u', '0', '0', digits[code >> 4], digits[code & 15]};
        velmo_serializer_append_string(out, {escape, sizeof escape});
    }
    else
        velmo_serializer_append_string(out, {&character, 1});
}

void append_uuid_text(velmo_serializer* out, const char* key, velmo_uuid* uuid)
{
    // The new UUID is stored in the element, so the element and all references to it get the same
    // text, whichever is written first.
    if (!*uuid)
        out->mixer->uuid_generator(uuid->emplace().data(), out->mixer->uuid_user_data);
    char text[32];
    // Passed as the room in `text`, and then used as the length of the result. Base64 needs at
    // most 24 characters for 16 bytes.
    size_t length = sizeof text;
    velmo_serializer_fail(out, base64_encode((*uuid)->data(), (*uuid)->size(), text, &length));
    velmo_serializer_append_json_string(out, key, {text, length});
}

} // namespace

void velmo_serializer_fail(velmo_serializer* out, velmo_result result)
{
    if (out->result == velmo_success)
        out->result = result;
}

void velmo_serializer_append_string(velmo_serializer* out, std::string_view text)
{
    if (out->result == velmo_success &&
        !velmo_vector_append_range(out->text, text.data(), static_cast<uint32_t>(text.size())))
        out->result = velmo_error_outofmemory;
}

void velmo_serializer_begin_value(velmo_serializer* out, const char* key, std::string_view beginning)
{
    // No comma at the start of the text, or right after an opening bracket. After `{"a":1` the
    // last character is `1`, so one is added. A string can't mislead this check, because it ends
    // with a quotation mark.
    if (const char* last = velmo_vector_back(out->text); last && *last != '{' && *last != '[')
        velmo_serializer_append_string(out, ",");
    // Keys are written without escapes, so they must not contain characters that need them.
    if (key)
        for (const char* part : {"\"", key, "\":"})
            velmo_serializer_append_string(out, part);
    velmo_serializer_append_string(out, beginning);
}

void velmo_serializer_append_json_string(velmo_serializer* out, const char* key, std::string_view text)
{
    velmo_serializer_begin_value(out, key, "\"");
    for (const char character : text)
        append_character(out, character);
    velmo_serializer_append_string(out, "\"");
}

void velmo_serializer_append_int64(velmo_serializer* out, const char* key, int64_t value)
{
    char text[32];
    velmo_convert_int64_to_string(value, text, sizeof text);
    velmo_serializer_begin_value(out, key, text);
}

void velmo_serializer_append_double(velmo_serializer* out, const char* key, double value)
{
    // JSON has no notation for infinity or NaN.
    if (!std::isfinite(value))
        return velmo_serializer_fail(out, velmo_error_invalidinput);
    // DBL_MAX_10_EXP is 308, so there is room for the 309 digits of the largest double.
    char text[DBL_MAX_10_EXP + 32];
    velmo_convert_double_to_string(text, sizeof text, value);
    velmo_serializer_begin_value(out, key, text);
}

void velmo_serializer_append_effect_parameter(velmo_serializer* out, const char* key, velmo_effect_parameter parameter)
{
    const auto write = [&]
    {
        velmo_serializer_append_int64(out, "type", parameter.type);
        switch (parameter.type)
        {
        case velmo_parameter_type_double:
            return velmo_serializer_append_double(out, "value", parameter.value.as_double);
        case velmo_parameter_type_int32: return velmo_serializer_append_int64(out, "value", parameter.value.as_int32);
        case velmo_parameter_type_bool: return velmo_serializer_append_int64(out, "value", parameter.value.as_bool);
        default: return velmo_serializer_fail(out, velmo_error_unknown);
        }
    };
    velmo_serializer_append_object(out, key, write);
}

void velmo_serializer_append_uuid(velmo_serializer* out, velmo_uuid* uuid)
{
    if (!velmo_serializer_writes_indices(out))
        append_uuid_text(out, "uuid", uuid);
}

void velmo_serializer_append_object_reference(velmo_serializer* out, const char* key, uint32_t index, velmo_uuid* uuid)
{
    if (velmo_serializer_writes_indices(out))
        velmo_serializer_append_int64(out, key, index);
    else
        append_uuid_text(out, key, uuid);
}
