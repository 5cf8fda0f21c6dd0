// Base64 with the URL-safe alphabet of RFC 4648, in which the shop page and the player exchange link parameters.
// Every form appends to what its output already holds.

#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

namespace Sampler::Foundation::detail
{

/// The six bits that a character of either alphabet stands for; "=" stands for 0.
/// Throws `boost::archive::iterators::dataflow_exception` for any other character.
unsigned getBase64Value(char character);

/// Writes no "=" at the end.
template <typename OutputIterator>
void encodeBase64_URLsafe(const void* bytes, std::size_t length, OutputIterator output)
{
    constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
    unsigned bits = 0;
    int bitCount = 0;
    for (std::size_t i = 0; i < length; ++i)
    {
        bits = (bits << 8) | static_cast<const std::uint8_t*>(bytes)[i];
        for (bitCount += 8; bitCount >= 6; bitCount -= 6)
            *output++ = alphabet[(bits >> (bitCount - 6)) & 63];
    }
    if (bitCount > 0)
        *output++ = alphabet[(bits << (6 - bitCount)) & 63];
}

/// Bits that fill no byte are dropped; "=" at the end gives zero bytes.
template <typename OutputIterator>
void decodeBase64_URLsafe(const char* characters, std::size_t length, OutputIterator output)
{
    unsigned bits = 0;
    int bitCount = 0;
    for (std::size_t i = 0; i < length; ++i)
    {
        bits = (bits << 6) | getBase64Value(characters[i]);
        for (bitCount += 6; bitCount >= 8; bitCount -= 8)
            *output++ = static_cast<std::uint8_t>(bits >> (bitCount - 8));
    }
}

void encodeBase64_URLsafe(std::vector<std::uint8_t>& output, const void* bytes, std::size_t length);
void encodeBase64_URLsafe(std::string& output, const void* bytes, std::size_t length);
void decodeBase64_URLsafe(std::vector<std::uint8_t>& output, const char* characters, std::size_t length);
void decodeBase64_URLsafe(std::string& output, const char* characters, std::size_t length);

} // namespace Sampler::Foundation::detail
