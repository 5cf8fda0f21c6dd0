// Converts numbers to text and back. Doesn't depend on the locale and doesn't allocate memory. Thread-safe.
#pragma once

#include <cstdint>

/// Writes a number with up to 15 decimal places, never with an exponent. Returns the length without the terminator.
/// Returns 0 if the value is infinite or not a number. The buffer then contains "Inf", "-Inf" or "NaN". Returns -1 if
/// the buffer is too small. It needs 30 bytes plus the decimal exponent of the value.
int velmo_convert_double_to_string(char* buffer, int buffer_size, double value);

/// Returns the length without the terminator, or -1 if the buffer is too small.
int velmo_convert_int64_to_string(int64_t value, char* buffer, int buffer_size);

/// Returns true if the text is a number. There may be white space before and after it.
[[nodiscard]] bool velmo_convert_string_to_double(const char* text, double* value, int length);

/// Reads up to `length` characters, or up to a terminator. There may be white space before the number, but not after
/// it. Returns 0 for a valid integer. Returns 2 for 9223372036854775808, which is too large by 1, and stores the
/// largest integer instead. Returns 1 for all other texts.
[[nodiscard]] int velmo_convert_string_to_int64(const char* text, int64_t* value, int length);
