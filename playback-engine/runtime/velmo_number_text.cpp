/*
 * Writes and reads numbers without shared state. To write a double, the code brings it into
 * scientific form, then takes one digit after another from it. To read one, the take functions
 * remove the parts from the front of a view and collect an integer mantissa and a decimal
 * exponent, which are combined at the end. Integers go through the standard conversion functions,
 * with extra checks for the sign, the limits and the terminator.
 */
#include "runtime/velmo_number_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <string_view>

namespace
{

/// The number `digits * 10^exponent`, with 1 <= digits < 10.
struct scientific
{
    long double digits;
    int exponent;
};

/// The number `mantissa * 10^exponent`.
struct decimal
{
    int64_t mantissa;
    int64_t exponent;
};

/// If the mantissa has reached this value, another digit could cause an overflow.
constexpr int64_t mantissa_limit = 922337203685477579;

// The magnitude must be finite and greater than 0, otherwise a loop doesn't end. Large numbers are
// divided once, by a scale that grows in big steps first: for 120, the scale becomes 100 and the
// exponent 2.
scientific normalize(long double magnitude)
{
    long double scale = 1.0L;
    int exponent = 0;
    for (const auto& [factor, places] : {std::pair{1e100L, 100}, {1e10L, 10}, {10.0L, 1}})
        for (; magnitude >= scale * factor; exponent += places)
            scale *= factor;

    magnitude /= scale;
    for (; magnitude < 1e-8L; exponent -= 8)
        magnitude *= 1e8L;
    for (; magnitude < 1.0L; --exponent)
        magnitude *= 10.0L;
    return {magnitude, exponent};
}

/// Returns the digit at 10^place. Call this with descending places, because each call removes the digit from `number`.
char next_digit(scientific* number, int place)
{
    constexpr int significant_digits = 26;
    // Places above the first digit give zeros and leave the number unchanged: 0.003 has the
    // exponent -3, so the places 0 to -2 are zeros.
    if (place > number->exponent || number->exponent - place >= significant_digits)
        return '0';
    // Rounding can leave a value of 10 here, which would produce a character after '9'.
    const int digit = std::min(static_cast<int>(number->digits), 9);
    number->digits = (number->digits - digit) * 10.0L;
    return static_cast<char>('0' + digit);
}

int write_non_finite(char* buffer, int buffer_size, double value)
{
    // NaN must be tested first, because it isn't less than 0 and would be written as "Inf".
    const std::string_view word = std::isnan(value) ? "NaN" : value < 0 ? "-Inf" : "Inf";
    if (buffer_size <= std::ssize(word))
        return -1;
    *std::ranges::copy(word, buffer).out = '\0';
    return 0;
}

std::string_view view_of(const char* text, int length)
{
    return {text, static_cast<size_t>(std::max(length, 0))};
}

bool starts_with_digit(std::string_view text)
{
    return !text.empty() && text.front() >= '0' && text.front() <= '9';
}

int take_digit(std::string_view* text)
{
    const int digit = text->front() - '0';
    text->remove_prefix(1);
    return digit;
}

bool take(std::string_view* text, char character)
{
    const bool found = text->starts_with(character);
    if (found)
        text->remove_prefix(1);
    return found;
}

void skip_white_space(std::string_view* text)
{
    // If there is nothing but white space, the search returns the largest `size_t`, and the
    // minimum then removes the whole text.
    text->remove_prefix(std::min(text->find_first_not_of(" \t\n\v\f\r"), text->size()));
}

/// Skips a plus or minus sign. Returns true for a minus.
bool take_sign(std::string_view* text)
{
    // Takes at most one sign. For "+-1", the minus stays in the text and the mantissa is refused.
    return !take(text, '+') && take(text, '-');
}

/// Reads the digits before and after the decimal point. Returns false if there are none.
bool take_mantissa(std::string_view* text, decimal* number)
{
    bool has_digits = false;
    for (; starts_with_digit(*text); has_digits = true)
    {
        const int digit = take_digit(text);
        // Further digits are dropped. Before the decimal point, a dropped digit still multiplies
        // the number by ten, so the exponent grows. After the point, it changes nothing.
        if (number->mantissa < mantissa_limit)
            number->mantissa = number->mantissa * 10 + digit;
        else
            ++number->exponent;
    }
    if (!take(text, '.'))
        return has_digits;
    for (; starts_with_digit(*text); has_digits = true)
    {
        const int digit = take_digit(text);
        if (number->mantissa < mantissa_limit)
            *number = {number->mantissa * 10 + digit, number->exponent - 1};
    }
    return has_digits;
}

/// Reads the exponent if there is one. Returns false if "e" isn't followed by digits.
bool take_exponent(std::string_view* text, decimal* number)
{
    constexpr int largest_exponent = 10000;
    if (!take(text, 'e') && !take(text, 'E'))
        return true;
    const bool negative = take_sign(text);
    if (!starts_with_digit(*text))
        return false;
    int exponent = 0;
    // The limit prevents an overflow of `int` in a text such as "1e99999999999".
    while (starts_with_digit(*text))
        exponent = std::min(exponent * 10 + take_digit(text), largest_exponent);
    number->exponent += negative ? -exponent : exponent;
    return true;
}

long double power_of_ten(int64_t exponent)
{
    long double power = 1.0L;
    // For 50, this multiplies by ten six times, and the next loop twice by 1e22. The exponent
    // mustn't be negative.
    for (; exponent % 22 != 0; --exponent)
        power *= 10.0L;
    for (; exponent > 0; exponent -= 22)
        power *= 1e22L;
    return power;
}

double to_double(decimal number)
{
    if (number.mantissa == 0)
        return 0.0;
    // Move as much of the exponent as possible into the mantissa. This is exact, unlike the multiplications and
    // divisions below.
    while (number.exponent < 0 && number.mantissa % 10 == 0)
        number = {number.mantissa / 10, number.exponent + 1};
    // Turns 12 * 10^3 into 12000 * 10^0. The limit keeps the product within 64 bits.
    while (number.exponent > 0 && number.mantissa <= mantissa_limit)
        number = {number.mantissa * 10, number.exponent - 1};

    const int64_t places = std::abs(number.exponent);
    if (places >= 342)
        return number.exponent < 0 ? 0.0 : std::numeric_limits<double>::infinity();

    // Scale in two steps, because on some processors, a long double can't store larger numbers than a double.
    const long double outer = places >= 308 ? 1e308L : 1.0L;
    // "4.9e-324" is 49 * 10^-325, so the mantissa is divided by 10^17 and then by 10^308.
    const long double inner = power_of_ten(places % 308);
    const auto mantissa = static_cast<long double>(number.mantissa);
    return static_cast<double>(number.exponent < 0 ? mantissa / inner / outer : mantissa * inner * outer);
}

} // namespace

int velmo_convert_double_to_string(char* buffer, int buffer_size, double value)
{
    constexpr int decimals = 15;
    constexpr long double half_of_last_decimal = 5.000000000000004e-16L;
    if (!std::isfinite(value))
        return write_non_finite(buffer, buffer_size, value);

    // The addition rounds to the last decimal, because later digits are simply cut off. It also
    // makes 0 positive, as normalize() requires.
    scientific number = normalize(std::abs(value) + half_of_last_decimal);
    const int first_place = std::max(number.exponent, 0);
    // Checked before anything is written. The longest text needs a sign, the digits, a point, 15
    // decimals and a terminator, which is `first_place` + 19 bytes.
    if (buffer_size < first_place + 30)
        return -1;

    char* end = buffer;
    if (value < 0)
        *end++ = '-';
    for (int place = first_place; place >= -decimals; --place)
    {
        *end++ = next_digit(&number, place);
        if (place == 0)
            *end++ = '.';
    }
    // Stops at the decimal point at the latest, so "120.000" becomes "120." and keeps its last
    // zero.
    while (end[-1] == '0')
        --end;
    if (end[-1] == '.')
        --end;
    *end = '\0';
    return static_cast<int>(end - buffer);
}

int velmo_convert_int64_to_string(int64_t value, char* buffer, int buffer_size)
{
    if (buffer_size < 1)
        return -1;
    // One byte is held back, because `std::to_chars` writes no terminator.
    const auto [end, error] = std::to_chars(buffer, buffer + buffer_size - 1, value);
    if (error != std::errc{})
        return -1;
    *end = '\0';
    return static_cast<int>(end - buffer);
}

bool velmo_convert_string_to_double(const char* text, double* value, int length)
{
    *value = 0.0;
    std::string_view rest = view_of(text, length);
    skip_white_space(&rest);
    const bool negative = take_sign(&rest);
    decimal number{};
    if (!take_mantissa(&rest, &number) || !take_exponent(&rest, &number))
        return false;

    const double magnitude = to_double(number);
    *value = negative ? -magnitude : magnitude;
    // The value is already stored, so "1.5x" returns false but leaves 1.5 in `value`.
    skip_white_space(&rest);
    return rest.empty();
}

int velmo_convert_string_to_int64(const char* text, int64_t* value, int length)
{
    constexpr uint64_t magnitude_of_lowest = uint64_t{1} << 63;
    std::string_view rest = view_of(text, length);
    skip_white_space(&rest);
    const bool negative = take_sign(&rest);

    uint64_t magnitude = 0;
    const char* text_end = rest.data() + rest.size();
    // Reads into an unsigned type, which accepts no sign, so "--1" fails. It also has room for
    // 2^63, the magnitude of the lowest integer.
    const auto [end, error] = std::from_chars(rest.data(), text_end, magnitude);
    if (error != std::errc{} || (end != text_end && *end != '\0') || magnitude > magnitude_of_lowest)
        return 1;
    // Only the positive number is too large. For the negative one, the unsigned subtraction below
    // gives 2^63 again, which converts to `INT64_MIN`.
    if (magnitude == magnitude_of_lowest && !negative)
    {
        *value = INT64_MAX;
        return 2;
    }
    *value = static_cast<int64_t>(negative ? 0 - magnitude : magnitude);
    return 0;
}
