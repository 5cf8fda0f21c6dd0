// Parses and writes the JSON texts of the engine's projects. The result of parsing is a read-only tree in a single
// memory block. Thread-safe. The player itself uses Backend/JSON/JSONData.h instead, which needs Boost.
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

/// `payload` points to a `json_text` for strings and numbers, and to a `json_list` for objects and arrays. Otherwise,
/// it is null.
struct json_value
{
    const void* payload;
    json_type type;
};

/// A zero-terminated text. Numbers are stored as they were written.
struct json_text
{
    const char* text;
    size_t length;
};

/// An element of an array, or a member of an object.
struct json_item
{
    json_text name; ///< Only for members of an object.
    json_value value;
    const json_item* next;
};

/// Contains the items in the order of the text. If several members have the same name, all of them are kept.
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
    json_decode_escapes = 0x40 ///< Without this option, strings are stored as they were written.
};

enum json_error : uint32_t
{
    json_error_none = 0,
    json_error_expected_comma = 1,
    json_error_expected_colon = 2,
    json_error_invalid_escape = 4,
    json_error_invalid_number = 5,
    json_error_invalid_value = 6, ///< Also used if objects and arrays are nested more deeply than `json_max_depth`.
    json_error_premature_end = 7,
    json_error_invalid_name = 8,
    json_error_allocation = 9
};

inline constexpr uint32_t json_max_depth = 256;

/// The error and its position in the text. After a success, all members are 0. Lines are counted from 1.
struct json_parse_result
{
    json_error error;
    size_t offset;
    size_t line;
    size_t column;
};

using json_allocate_function = void* (*)(void* user_data, size_t size);

/// Returns the root of the tree, or null after an error. To free the whole tree, free the root. Text after the root is
/// ignored. If `allocate` is null, malloc() is used. `result` may be null.
[[nodiscard]] json_value* json_parse_ex(const char* text, size_t size, uint32_t options,
                                        json_allocate_function allocate, void* user_data, json_parse_result* result);
[[nodiscard]] json_value* json_parse(const char* text, size_t size);

// These functions return a zero-terminated text, which the caller has to free with free(), or null on failure. They
// don't escape any characters, so only use them for trees that were parsed without `json_decode_escapes`. `size`
// includes the terminator, and may be null.

[[nodiscard]] char* json_write_minified(const json_value* root, size_t* size);
/// If `indent` is null, uses two spaces. If `newline` is null, uses a line feed.
[[nodiscard]] char* json_write_pretty(const json_value* root, const char* indent, const char* newline, size_t* size);
