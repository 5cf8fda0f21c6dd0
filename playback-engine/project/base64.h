// Encodes and decodes Base64 with the standard alphabet and padding, without line breaks. Thread-safe. Doesn't allocate
// memory.
//
// Set `capacity` to the size of the output buffer. Afterwards, it is the length of the output. Errors:
// velmo_error_invalidinput (the input is invalid, or the buffer is too small).
#pragma once

#include "velmo_result.h"

#include <cstddef>
#include <cstdint>

/// Also writes a null character after the text, but doesn't count it in `capacity`. If the buffer is too small,
/// `capacity` receives the size that is needed, including the null character.
[[nodiscard]] velmo_result base64_encode(const uint8_t* bytes, size_t length, char* text, size_t* capacity);

/// Skips all characters that don't belong to the alphabet. The padding may be missing.
[[nodiscard]] velmo_result base64_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity);
/// Ignores white space, but refuses other invalid characters. After the first "=", only further "=" may follow.
[[nodiscard]] velmo_result base64_sane_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity);
/// Refuses all characters that don't belong to the alphabet, and incomplete padding.
[[nodiscard]] velmo_result base64_strict_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity);
