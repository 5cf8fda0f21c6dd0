// Tests the two formats that a project is made of: JSON and Base64.
#include "project/json.h"

#include "project/base64.h"

#include <gtest/gtest.h>

#include <memory>

namespace
{

// Both the parser and the writer hand out memory that std::free releases. For a tree, freeing the
// root is enough, so the tests never walk it to clean up.
template <typename T>
using Owned = std::unique_ptr<T, decltype([](void* block) { std::free(block); })>;

/// Parses the text and writes it again. If this fails, returns the number of the error.
std::string rewrite(const std::string& text, uint32_t options = 0)
{
    json_parse_result result;
    const Owned<json_value> root(json_parse_ex(text.data(), text.size(), options, nullptr, nullptr, &result));
    // The temporary Owned<char> lives until the end of the return statement, so the text is copied
    // into the std::string before it is freed.
    return root ? Owned<char>(json_write_minified(root.get(), nullptr)).get() : "error " + std::to_string(result.error);
}

TEST(Json, ReadsValidTextsAndReportsTheErrorInOthers)
{
    // The first case shows that the writer keeps the spelling of numbers, the order of members and
    // duplicate names, and that text after the root value is ignored. The last two cases concern
    // nesting: 256 levels pass, but 100,000 open brackets give error 6. An unfinished text would
    // give error 7, so the parser stops at the depth before it reaches the end.
    const std::pair<std::string, std::string> cases[] = {
        {R"( { "a" : [1, -0.5e+3, true, false, null, {}, []], "a" : "\n" } x)",
         R"({"a":[1,-0.5e+3,true,false,null,{},[]],"a":"\n"})"},
        {"[1., 1e]", "[1.,1e]"},
        {"[1 2]", "error 1"},
        {R"({"a" 1})", "error 2"},
        {R"("\x")", "error 4"},
        {R"("\u12g4")", "error 4"},
        {R"("\u0000")", "error 4"},
        {R"("\ud83d")", "error 4"},
        {R"("\udc00")", "error 4"},
        {"[01]", "error 5"},
        {"[-]", "error 5"},
        {"[1, 2,]", "error 6"},
        {"[+1]", "error 6"},
        {"[NaN]", "error 6"},
        {"{a:1}", "error 8"},
        {std::string(256, '[') + std::string(256, ']'), std::string(256, '[') + std::string(256, ']')},
        {std::string(100'000, '['), "error 6"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(rewrite(text), expected) << text.substr(0, 80);
}

TEST(Json, IncompleteTextsAreRefused)
{
    // The root is an object, so no shorter piece of the text is complete. A root such as 12
    // wouldn't work here, because its prefix 1 is valid.
    const std::string text = R"({"a":[1,{"b":"c\n\u0041"}], "d":2})";
    for (size_t size = 0; size < text.size(); ++size)
        EXPECT_EQ(rewrite(text.substr(0, size)), "error 7") << size;
}

TEST(Json, OptionsAllowAdditionalSyntax)
{
    // 0x3F sets the six lowest option bits together. The input leaves out the outer braces, a
    // comma and the quotation marks around names. It also uses = for a colon, trailing commas and
    // both kinds of comments. The output is plain JSON again.
    EXPECT_EQ(rewrite("a = [1 2,] // one\n /* two */ b_2 : {c:3,}", 0x3F), R"({"a":[1,2],"b_2":{"c":3}})");
    // Without this option, escapes stay as they are, like the \n in the first test. With it, the
    // surrogate pair becomes a single character, and the writer doesn't escape the tab again.
    EXPECT_EQ(rewrite(R"("\t\/\u0001\u00e4\u20ac\ud83c\udfb5")", json_decode_escapes), "\"\t/\x01ä€🎵\"");
}

TEST(Json, ErrorsIncludeTheirPosition)
{
    json_parse_result result;
    EXPECT_EQ(json_parse_ex("[1,\n 2 3]", 9, 0, nullptr, nullptr, &result), nullptr);
    // The error is at the 3, which is byte 7 counted from 0. Line and column count from 1: the
    // space after the line break is column 1, so the 3 is column 4.
    EXPECT_EQ(std::tuple(result.offset, result.line, result.column), std::tuple(7u, 2u, 4u));
}

TEST(Json, ThePrettyFormIsIndented)
{
    const std::string text = R"({"a":[1,{}],"b":[]})";
    const Owned<json_value> root(json_parse(text.data(), text.size()));
    size_t size = 0;
    const std::string pretty = Owned<char>(json_write_pretty(root.get(), nullptr, nullptr, &size)).get();
    EXPECT_EQ(pretty, "{\n  \"a\" : [\n    1,\n    {}\n  ],\n  \"b\" : []\n}");
    // The reported size includes the terminating null.
    EXPECT_EQ(size, pretty.size() + 1);
}

TEST(Base64, EncodesWithPadding)
{
    const auto* bytes = reinterpret_cast<const uint8_t*>("foo\xFB\xFF");
    const char* expected[] = {"", "Zg==", "Zm8=", "Zm9v", "Zm9v+w==", "Zm9v+/8="};
    // Five bytes become eight characters, and the terminating null needs the ninth.
    char text[9];
    for (size_t length = 0; length <= 5; ++length)
    {
        // The capacity is set again in each round because the encoder may change it. After a
        // failure it holds the required size, as the check at the end shows.
        size_t capacity = sizeof text;
        EXPECT_EQ(base64_encode(bytes, length, text, &capacity), velmo_success);
        EXPECT_STREQ(text, expected[length]);
    }
    size_t capacity = 8;
    EXPECT_EQ(base64_encode(bytes, 5, text, &capacity), velmo_error_invalidinput);
    EXPECT_EQ(capacity, 9u);
}

TEST(Base64, TheDecodersDifferInTheErrorsTheyTolerate)
{
    // The results of base64_decode, base64_sane_decode and base64_strict_decode. Each of them is stricter than the one
    // before. "!" means that the decoder refuses the text.
    const std::pair<std::string, std::string> cases[] = {
        {"Zm9v+/8=", "foo\xFB\xFF foo\xFB\xFF foo\xFB\xFF "},
        {"Zm 9\nv", "foo foo ! "},
        {"Zm*9v", "foo ! ! "},
        {"Zm=9v", "foo ! ! "},
        {"QQ", "A A ! "},
        {"Q", "! ! ! "},
        {"Zm9vZm9v", "! ! ! "},
    };
    for (const auto& [text, expected] : cases)
    {
        std::string results;
        for (const auto decode : {base64_decode, base64_sane_decode, base64_strict_decode})
        {
            // Five bytes are just enough for the first case. "Zm9vZm9v" would need six, so all
            // three decoders refuse it. "Q" holds only six bits, which is less than one byte.
            uint8_t bytes[5];
            size_t length = sizeof bytes;
            const bool isDecoded = decode(text.data(), text.size(), bytes, &length) == velmo_success;
            results += (isDecoded ? std::string(bytes, bytes + length) : "!") + " ";
        }
        EXPECT_EQ(results, expected) << text;
    }
}

} // namespace
