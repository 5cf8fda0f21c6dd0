/*
 * Converts between bytes and Base64 text. The three public decoders share one loop and differ only
 * in how they treat padding and characters outside the alphabet. A failed decoding leaves
 * `capacity` unchanged, but may already have written some bytes.
 */
#include "project/base64.h"

#include <algorithm>
#include <string_view>

namespace
{

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::string_view white_space = "\t\n\r ";

enum class strictness
{
    lenient,
    sane,
    strict
};

velmo_result decode(std::string_view text, uint8_t* bytes, size_t* capacity, strictness mode)
{
    // Callers may count the terminator in the length. In strict mode it stays, and is refused like
    // other foreign characters.
    if (mode != strictness::strict && text.ends_with('\0'))
        text.remove_suffix(1);

    size_t digits = 0;
    size_t padding = 0;
    size_t length = 0;
    uint32_t bits = 0;
    for (const char character : text)
    {
        const size_t digit = alphabet.find(character);
        if (digit == alphabet.npos)
        {
            const bool is_skipped = mode == strictness::lenient ||
                                    (mode == strictness::sane && white_space.find(character) != white_space.npos);
            if (character == '=')
                ++padding;
            else if (!is_skipped)
                return velmo_error_invalidinput;
            continue;
        }
        if (padding > 0 && mode != strictness::lenient)
            return velmo_error_invalidinput;

        // Four characters encode three bytes: the second, third and fourth character complete one byte each.
        bits = bits << 6 | static_cast<uint32_t>(digit);
        // For "TWFu", the digits are 19, 22, 5 and 46. The second digit completes (19 << 6 | 22)
        // >> 4 = 77, which is "M". The third one shifts by 2 and gives "a", the fourth by 0 and
        // gives "n". The cast drops the higher bits, which belong to earlier bytes.
        if (const size_t place = digits++ % 4; place > 0)
        {
            if (length == *capacity)
                return velmo_error_invalidinput;
            bytes[length++] = static_cast<uint8_t>(bits >> (6 - 2 * place));
        }
    }

    // A single leftover digit has only 6 bits, too few for a byte. In strict mode, 2 leftover
    // digits need two "=", 3 need one, and 0 need none, because the outer remainder turns 4 into
    // 0.
    if (digits % 4 == 1 || (mode == strictness::strict && padding != (4 - digits % 4) % 4))
        return velmo_error_invalidinput;
    *capacity = length;
    return velmo_success;
}

} // namespace

velmo_result base64_encode(const uint8_t* bytes, size_t length, char* text, size_t* capacity)
{
    // Each started group of three bytes becomes four characters: 5 bytes need 8, and the buffer
    // needs 9 because of the null character.
    const size_t text_length = (length + 2) / 3 * 4;
    if (*capacity <= text_length)
    {
        *capacity = text_length + 1;
        return velmo_error_invalidinput;
    }

    for (size_t first = 0; first < length; first += 3)
    {
        const size_t count = std::min<size_t>(3, length - first);
        uint32_t bits = 0;
        for (size_t i = 0; i < 3; ++i)
            bits = bits << 8 | (i < count ? bytes[first + i] : 0);
        // `count` bytes fill `count` + 1 characters, and "=" fills the rest. So the single byte
        // "M" becomes "TQ==".
        for (size_t i = 0; i < 4; ++i)
            *text++ = i <= count ? alphabet[bits >> (18 - 6 * i) & 63] : '=';
    }
    *text = '\0';
    *capacity = text_length;
    return velmo_success;
}

velmo_result base64_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity)
{
    return decode({text, length}, bytes, capacity, strictness::lenient);
}

velmo_result base64_sane_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity)
{
    return decode({text, length}, bytes, capacity, strictness::sane);
}

velmo_result base64_strict_decode(const char* text, size_t length, uint8_t* bytes, size_t* capacity)
{
    return decode({text, length}, bytes, capacity, strictness::strict);
}
