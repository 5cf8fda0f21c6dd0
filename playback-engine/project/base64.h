// Base64 with the standard alphabet and padding, without line breaks. No state, no allocation: any thread.
//
// `capacity` holds the room in the output and receives the length written. Errors: invalidinput (bad input, or too
// little room).
#pragma once

#include "velmo_result.h"

#include <cstddef>
#include <cstdint>

/// Terminates the text. With too little room `capacity` receives what is needed.
[[nodiscard]] velmo_result base64_encode(const uint8_t* bytes, size_t length, char* text, size_t* capacity);

/// Skips whatever isn't of the alphabet.
[[nodiscard]] velmo_result base64_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity);
/// Skips white space, and takes nothing else but padding after the first padding.
[[nodiscard]] velmo_result base64_sane_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity);
/// Takes only the alphabet, padded to whole groups.
[[nodiscard]] velmo_result base64_strict_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity);
