/*
 * Translates single Base64 characters and applies the templates of the header to vectors and
 * strings. The overloads write through std::back_inserter, so if decoding throws, the bytes before
 * the invalid character stay in the output.
 */
#include "Backend/Strings/Base64.h"

#include <boost/archive/iterators/dataflow_exception.hpp>

namespace Sampler::Foundation::detail
{

unsigned getBase64Value(char character)
{
    if (character >= 'A' && character <= 'Z')
        return static_cast<unsigned>(character - 'A');
    if (character >= 'a' && character <= 'z')
        return static_cast<unsigned>(character - 'a') + 26;
    if (character >= '0' && character <= '9')
        return static_cast<unsigned>(character - '0') + 52;
    if (character == '-' || character == '+')
        return 62;
    if (character == '_' || character == '/')
        return 63;
    // Padding counts as six zero bits: "QQ==" has 24 bits and becomes "A" and two zero bytes.
    if (character == '=')
        return 0;

    using boost::archive::iterators::dataflow_exception;
    throw dataflow_exception(dataflow_exception::invalid_base64_character);
}

void encodeBase64_URLsafe(std::vector<std::uint8_t>& output, const void* bytes, std::size_t length)
{
    // Rounds up, because leftover bits need a character of their own: one byte gives (4 + 2) / 3 =
    // 2 characters.
    output.reserve(output.size() + (length * 4 + 2) / 3);
    encodeBase64_URLsafe(bytes, length, std::back_inserter(output));
}

void encodeBase64_URLsafe(std::string& output, const void* bytes, std::size_t length)
{
    encodeBase64_URLsafe(bytes, length, std::back_inserter(output));
}

void decodeBase64_URLsafe(std::vector<std::uint8_t>& output, const char* characters, std::size_t length)
{
    // Rounds down, because leftover bits are dropped: five characters give 15 / 4 = 3 bytes.
    output.reserve(output.size() + length * 3 / 4);
    decodeBase64_URLsafe(characters, length, std::back_inserter(output));
}

void decodeBase64_URLsafe(std::string& output, const char* characters, std::size_t length)
{
    decodeBase64_URLsafe(characters, length, std::back_inserter(output));
}

} // namespace Sampler::Foundation::detail
