// Numbers to and from decimal text, whatever the locale. No state, no allocation: any thread.
#pragma once

#include <cstdint>

/// Fixed point with up to 15 decimals. Returns the length without the terminator; 0 after "Inf", "-Inf" or "NaN";
/// -1 when the buffer is smaller than 30 bytes plus the value's decimal exponent.
int velmo_convert_double_to_string(char* buffer, int buffer_size, double value);

/// Returns the length without the terminator, or -1 when the buffer is too small.
int velmo_convert_int64_to_string(int64_t value, char* buffer, int buffer_size);

/// True when all `length` characters are one number, with optional white space around it.
[[nodiscard]] bool velmo_convert_string_to_double(const char* text, double* value, int length);

/// Reads up to `length` characters or a terminator; white space may only lead. 0 for a valid integer, 2 for
/// 9223372036854775808 (`value` is then the largest integer), otherwise 1.
[[nodiscard]] int velmo_convert_string_to_int64(const char* text, int64_t* value, int length);
