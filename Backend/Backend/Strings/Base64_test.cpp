/*
 * Checks the string and vector overloads with short texts whose lengths leave different numbers of
 * bits over at the end.
 */
#include "Backend/Strings/Base64.h"

#include <gmock/gmock.h>

namespace Sampler::Foundation::detail
{
namespace
{

std::string decode(std::string_view text)
{
    std::string bytes;
    decodeBase64_URLsafe(bytes, text.data(), text.size());
    return bytes;
}

TEST(Base64, EncodesWithoutPaddingAndDecodesAgain)
{
    const std::pair<std::string, std::string> cases[] = {
        {"", ""}, {"f", "Zg"}, {"foo", "Zm9v"}, {"fooba", "Zm9vYmE"}, {"\xFB\xFF", "-_8"}};
    for (const auto& [bytes, text] : cases)
    {
        // The "x" must survive, because encoding appends to the string.
        std::string encoded = "x";
        encodeBase64_URLsafe(encoded, bytes.data(), bytes.size());
        EXPECT_EQ(encoded, "x" + text);
        EXPECT_EQ(decode(text), bytes);
    }
}

TEST(Base64, DecodingTakesTheStandardAlphabetToo)
{
    EXPECT_EQ(decode("+/8"), "\xFB\xFF");
    // The length is given because the string would otherwise end at the first zero byte.
    EXPECT_EQ(decode("QQ=="), std::string("A\0\0", 3));
    // The fifth character only adds six bits, which is too few for another byte.
    EXPECT_EQ(decode("Zm9vY"), "foo");
}

TEST(Base64, AnInvalidCharacterThrowsAndKeepsTheBytesBeforeIt)
{
    // The space follows four valid characters, which have already produced "foo" when the
    // exception is thrown.
    std::vector<std::uint8_t> bytes;
    EXPECT_THAT([&] { decodeBase64_URLsafe(bytes, "Zm9v Zg", 7); },
                testing::ThrowsMessage<std::exception>("attempt to decode a value not in base64 char set"));
    EXPECT_THAT(bytes, testing::ElementsAre('f', 'o', 'o'));
}

} // namespace
} // namespace Sampler::Foundation::detail
