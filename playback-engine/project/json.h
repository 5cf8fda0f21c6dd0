// JSON texts as read-only trees that lie in one block of memory, and back. No state: any thread.
// For the engine's projects. The player's own documents are Backend/JSON/JSONData.h, which needs Boost.
#pragma once

#include <cstddef>
#include <cstdint>

enum json_type : uint32_t
{
    json_type_string,
    json_type_number,
    json_type_object,
    json_type_array,
    json_type_true,
    json_type_false,
    json_type_null
};

/// The payload is a `json_text` for a string or a number, a `json_list` for an object or an array, else null.
struct json_value
{
    const void* payload;
    json_type type;
};

/// Terminated. A number is kept as it was written.
struct json_text
{
    const char* text;
    size_t length;
};

/// An element of an array, or a member of an object.
struct json_item
{
    json_text name; ///< Of a member.
    json_value value;
    const json_item* next;
};

/// In the order of the text; members with equal names are all kept.
struct json_list
{
    const json_item* first;
    size_t count;
};

inline const json_text& json_get_text(const json_value& value)
{
    return *static_cast<const json_text*>(value.payload);
}

inline const json_list& json_get_list(const json_value& value)
{
    return *static_cast<const json_list*>(value.payload);
}

enum json_parse_option : uint32_t
{
    json_allow_trailing_comma = 0x1,
    json_allow_unquoted_names = 0x2,
    json_root_without_braces = 0x4,
    json_allow_equals_sign = 0x8,
    json_allow_missing_commas = 0x10,
    json_allow_comments = 0x20,
    json_decode_escapes = 0x40 ///< Without it strings are kept as they were written.
};

enum json_error : uint32_t
{
    json_error_none = 0,
    json_error_expected_comma = 1,
    json_error_expected_colon = 2,
    json_error_invalid_escape = 4,
    json_error_invalid_number = 5,
    json_error_invalid_value = 6, ///< Also one that lies deeper than `json_max_depth`.
    json_error_premature_end = 7,
    json_error_invalid_name = 8,
    json_error_allocation = 9
};

inline constexpr uint32_t json_max_depth = 256;

/// All zero after a success. Lines count from 1.
struct json_parse_result
{
    json_error error;
    size_t offset;
    size_t line;
    size_t column;
};

using json_allocate_function = void* (*)(void* user_data, size_t size);

/// The root, which is also the block for the caller to free; null after an error. What follows the root is ignored.
/// Null for `allocate` takes the C heap; `result` may be null.
[[nodiscard]] json_value* json_parse_ex(const char* text, size_t size, uint32_t options,
                                        json_allocate_function allocate, void* user_data, json_parse_result* result);
[[nodiscard]] json_value* json_parse(const char* text, size_t size);

// The writers return a terminated text from the C heap, or null. They add no escapes, so they suit trees whose escapes
// weren't decoded. `size` may be null, and counts the terminator.

[[nodiscard]] char* json_write_minified(const json_value* root, size_t* size);
/// Null for `indent` is two spaces, null for `newline` a line feed.
[[nodiscard]] char* json_write_pretty(const json_value* root, const char* indent, const char* newline, size_t* size);
