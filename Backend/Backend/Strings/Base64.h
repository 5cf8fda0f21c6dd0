// Encodes and decodes Base64 with the URL-safe alphabet of RFC 4648. The shop's web page and the player use it for
// parameters in links. All functions append to the output and don't clear it first.

#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

namespace Sampler::Foundation::detail
{

/// Returns the six bits that this character represents. Accepts the URL-safe and the standard alphabet. Returns 0 for
/// "=".
///
/// Throws `boost::archive::iterators::dataflow_exception` for any other character.
unsigned getBase64Value(char character);

/// Doesn't add "=" at the end.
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

/// Ignores bits at the end that don't fill a whole byte. If the text ends with "=", the output ends with bytes that are
/// zero.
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
