#include "Backend/Strings/StringUtils.h"

#include <gmock/gmock.h>

#include <cstdlib>

namespace Sampler::StringUtils
{
namespace
{

using Texts = std::vector<std::string>;

TEST(StringUtils, SplitKeepsEmptyPiecesAndJoinPutsThemBack)
{
    const std::tuple<const char*, const char*, Texts> cases[] = {
        {"a.b..c", ".", {"a", "b", "", "c"}}, {".a.", ".", {"", "a", ""}}, {"", ".", {""}},
        {"a:::b", "::", {"a", ":b"}},         {"abc", "", {"abc"}},
    };
    for (const auto& [text, delimiter, pieces] : cases)
    {
        EXPECT_EQ(split(text, delimiter), pieces);
        EXPECT_EQ(join(pieces, delimiter), text);
    }
    EXPECT_EQ(join({}, ", "), "");
}

TEST(StringUtils, ParseSplitsAtSingleBlanksAndHonoursQuotes)
{
    const std::pair<const char*, Texts> cases[] = {
        {"", {}},
        {"load \"a b\" c", {"load", "a b", "c"}},
        {"load 'a \" b'", {"load", "a \" b"}},
        {"a  b ", {"a", "", "b"}},
        {"a \"b c", {"a", "b c"}},
        {"it's \"x\"yz", {"it's", "x", "z"}},
        {"\"", {""}},
    };
    for (const auto& [line, tokens] : cases)
        EXPECT_EQ(parse(line), tokens) << line;
}

TEST(StringUtils, ReplaceAllDoesNotSearchItsReplacements)
{
    std::string text = "aaa";
    replaceAll(text, "a", "aa");
    replaceAll(text, "", "x");
    EXPECT_EQ(text, "aaaaaa");
}

TEST(StringUtils, PrefixesAndSuffixesMayIgnoreCase)
{
    EXPECT_TRUE(startsWith("CC64", "CC"));
    EXPECT_FALSE(startsWith("cc64", "CC"));
    EXPECT_TRUE(startsWith("cc64", "CC", false));
    EXPECT_FALSE(startsWith("c", "cc", false));
    EXPECT_TRUE(endsWith("a.WAV", ".wav", false));
    EXPECT_FALSE(endsWith("a.WAV", ".wav"));
    EXPECT_FALSE(endsWith("wav", ".wav"));
    EXPECT_TRUE(isAnHTMLPage("<!doctype HTML><p>"));
    EXPECT_FALSE(isAnHTMLPage(" <!DOCTYPE html>"));
}

TEST(StringUtils, EnvironmentVariablesAreExpandedRecursivelyButNotEndlessly)
{
    setenv("VESK_TEST_INNER", "x", 1);
    setenv("VESK_TEST_OUTER", "/${VESK_TEST_INNER}", 1);
    setenv("VESK_TEST_LOOP", "a${VESK_TEST_LOOP}${VESK_TEST_LOOP}", 1);

    EXPECT_EQ(expandEnvironmentVariables("}${VESK_TEST_OUTER}/${VESK_TEST_UNSET}y"), "}/x/y");
    EXPECT_EQ(expandEnvironmentVariables("a${b"), "a${b");
    EXPECT_THAT(expandEnvironmentVariables("${VESK_TEST_LOOP}"), testing::StartsWith("aaa"));
}

TEST(StringUtils, UUIDsAndTimeStampsHaveTheCorrectFormat)
{
    EXPECT_THAT(generateUUID(),
                testing::MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}"));
    EXPECT_NE(generateUUID(), generateUUID());
    EXPECT_THAT(getTimeStamp(), testing::MatchesRegex("[0-9]{4}(-[0-9]{2}){2} [0-9]{2}(-[0-9]{2}){2}"));
}

TEST(StringUtils, WideStringsHoldUTF16)
{
    const std::wstring units{L'a', 0xE9, 0xD834, 0xDD1E};
    EXPECT_EQ(toWString("a\u00E9\U0001D11E"), units);
    EXPECT_EQ(toString(units), "a\u00E9\U0001D11E");
    EXPECT_THROW(toWString("\xFF"), std::range_error);
    EXPECT_THROW(toString(units.substr(0, 3)), std::range_error);
}

TEST(StringUtils, TextsAreRecognisedAsBooleansIntegersNumbersOrVersions)
{
    // Each letter stands for a check that the text passes: isBoolean(), isInteger(), isNumeric() or isVersionNumber().
    const std::pair<const char*, const char*> cases[] = {
        {"true", "b---"}, {"True", "----"}, {"", "-i--"},    {"-", "-i-v"},  {"-12", "-inv"},
        {"+1", "---v"},   {"1.", "--nv"},   {"-.5", "--nv"}, {".", "---v"},  {"1.2.3", "---v"},
        {"1-2", "---v"},  {"1.0a", "----"}, {"1e3", "----"}, {"1:", "----"}, {"\xC3", "----"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(concat(isBoolean(text) ? 'b' : '-', isInteger(text) ? 'i' : '-', isNumeric(text) ? 'n' : '-',
                         isVersionNumber(text) ? 'v' : '-'),
                  expected)
            << text;
}

TEST(StringUtils, VersionsCompareByNumber)
{
    const std::tuple<const char*, const char*, bool> cases[] = {
        {"1.10", "1.9", true},   {"1.0", "1.0.0", true}, {"1.0.0", "1.0", true},
        {"1.0", "1.0.1", false}, {"1.2", "1.10", false}, {"2", "1.x", true},
    };
    for (const auto& [version, other, expected] : cases)
        EXPECT_EQ(versionIsSameOrLater(version, other), expected) << version << " " << other;

    EXPECT_THROW(versionIsSameOrLater("1..2", "1.0"), std::invalid_argument);
    EXPECT_THROW(versionIsSameOrLater("1", "99999999999"), std::out_of_range);
    EXPECT_EQ(truncateToMaxThreePositions("1.2.3.456"), "1.2.3");
    EXPECT_EQ(truncateToMaxThreePositions("1.0"), "1.0");
}

TEST(StringUtils, AppendPathJoinsWithOneSlash)
{
    EXPECT_EQ(appendPath("a/", "/b"), "a/b");
    EXPECT_EQ(appendPath("a", "b"), "a/b");
    EXPECT_EQ(appendPath("", "b"), "/b");
    EXPECT_EQ(appendPath("a", ""), "a/");
}

} // namespace
} // namespace Sampler::StringUtils
