/*
 * Checks JSONData from outside, by loading short texts and comparing the written text, the stored
 * values or the logged errors with exact expectations. The first tests cover writing and reading
 * back, the next one failed loads, and the rest validation with a small set of rules shared by two
 * tests. Error lists are compared in full and in order, so a changed message, an extra error or a
 * different order of checks makes a test fail.
 */
#include "Backend/JSON/JSONData.h"

#include "support/Files.h"

#include <gmock/gmock.h>

#include <sstream>

namespace Sampler
{
namespace
{

using namespace JSONSchema;
using testing::ElementsAre;

TEST(JSONData, WritesEveryLeafAsAString)
{
    // The text starts with a UTF-8 byte order mark, which the parser must skip. It is a literal of
    // its own because escapes like \xEF have no effect in a raw string.
    const JSONData data("\xEF\xBB\xBF"
                        R"({"n": 1.0, "list": [true, null], "none": [], "s": "a/b\n\u0001\u00e9"})");

    EXPECT_EQ(data.getData(), R"({
    "n": "1.0",
    "list": [
        "true",
        "null"
    ],
    "none": "",
    "s": "a\/b\n\u0001é"
}
)");
    EXPECT_EQ(JSONData().getData(), "{\n}\n");

    std::ostringstream compact;
    EXPECT_TRUE(JSONData(R"({"a": [1], "b": 2})").saveData(compact, false));
    EXPECT_EQ(compact.str(), "{\"a\":[\"1\"],\"b\":\"2\"}\n");
}

TEST(JSONData, TextsThatAreNotUTF8AreReadBackUnchanged)
{
    // 0xFC never occurs in UTF-8. 0xE9 announces two more bytes, but the closing quote follows.
    // The last path has a stray continuation byte and a sequence that lacks its third byte.
    for (const std::string path : {"/home/J\xFCrgen", "/caf\xE9", "\x80/\xE2\x82"})
    {
        JSONData data;
        data.setValue("path", path);
        EXPECT_EQ(JSONData(data.getData()).getValue("path", "lost"), path);
    }
    // Tolerance for odd bytes doesn't extend to control characters: a raw line break in a string
    // is still refused.
    EXPECT_FALSE(JSONData("{\"a\": \"raw\nline break\"}").isValid());
}

TEST(JSONData, ANodeWithAValueAndChildrenCannotBeWritten)
{
    JSONData data(R"({"a": 1})");
    // "a" keeps its value 1 and gains a child, a combination that JSON has no notation for.
    data.setValue("a.b", 2);
    EXPECT_EQ(data.getData(), "");
}

TEST(JSONData, TextThatIsNotJSONLeavesTheDocumentAsItWas)
{
    JSONData data(R"({"kept": 1})");
    // Each case pairs a text with what the report says after the general error. The empty text
    // adds nothing, and the million brackets must be stopped before the recursive parser gets
    // them.
    const std::pair<std::string, std::string> cases[]{
        {"", ""},
        {"{\"a\": 1,\n\"b\": 2,,\n\"c\": 3}", "Line 2: expected key string.\n"},
        {"{} x", "Line 1: garbage after data.\n"},
        {std::string(1000000, '['), "The brackets are nested too deeply.\n"}};
    for (const auto& [text, problem] : cases)
    {
        EXPECT_FALSE(data.loadData(text));
        EXPECT_TRUE(data.hasValue("kept"));
        // The comparison covers the whole report, so it also proves that errors of the previous
        // case are gone.
        EXPECT_EQ(data.getValidationReport(), "The JSON data is invalid!\n\nThese were the validation errors found:\n\n"
                                              "Could not load JSON data. Invalid JSON format.\n" +
                                                  problem);
    }

    // Brackets inside a string don't count as nested, even if they follow an escaped quote.
    EXPECT_TRUE(data.loadData(R"({"script": "\")" + std::string(1000, '{') + "\"}"));
    // A successful load replaces the document instead of merging into it.
    EXPECT_FALSE(data.hasValue("kept"));
    EXPECT_TRUE(data.getValidationErrors().empty());
    EXPECT_EQ(data.getValidationReport(), "The JSON data is valid!\n");
}

// A custom rule has to log its own error. The path in the message shows which node the rule was
// given.
bool refuseEverything(JSONData& document, const JSONNode& node)
{
    document.logValidationError("Refused " + node.getPath());
    return false;
}

constexpr JSONRule itemRules[] = {text("id", MANDATORY), integer("count")};
constexpr JSONRule optionRules[] = {boolean("on"), number("gain"), custom(refuseEverything)};
// The order differs from that of the text in the next test, to show which of the two decides.
// "main" has no rules for its children, so it only has to exist.
constexpr JSONRule rootRules[] = {version("version"), array("items", itemRules, MANDATORY),
                                  node("options", optionRules), node("main", {}, MANDATORY)};

TEST(JSONData, ValidationChecksAllRulesInOrderAndReportsTheFullPathOfEachField)
{
    JSONData data(R"({"options": {"gain": "x", "on": 1}, "items": [{"id": ""}, {"count": 1.5}], "version": "1a"})");

    EXPECT_FALSE(data.validateSchema(data, rootRules));
    // "version" comes last in the text but first here. The first item's missing "count" isn't
    // listed, because that field is optional.
    EXPECT_THAT(data.getValidationErrors(), ElementsAre("Field 'version' is required to be a version number.",
                                                        "Field 'items[0].id' is required to be a non-empty string.",
                                                        "Field 'items[1].id' is mandatory but is missing.",
                                                        "Field 'items[1].count' is required to be an integer.",
                                                        "Field 'options.on' is required to be a boolean.",
                                                        "Field 'options.gain' is required to be a number.",
                                                        "Refused options", "Node 'main' is mandatory but is missing."));
}

TEST(JSONData, ASchemaRequiresOnlyMandatoryNodes)
{
    JSONData data(R"({"main": {}, "items": []})");
    // "options" is absent, so its rules are skipped. Otherwise refuseEverything() would make this
    // fail. An empty array satisfies a mandatory rule.
    EXPECT_TRUE(data.validateSchema(data, rootRules));

    data.loadData(R"({"main": {}})");
    // A missing `MANDATORY` array is logged without an exception, and as there are no items, no
    // further errors follow.
    EXPECT_FALSE(data.validateSchema(data, rootRules));
    EXPECT_THAT(data.getValidationErrors(), ElementsAre("Node 'items' is mandatory but is missing."));
}

TEST(JSONData, ARelativePathMustPointToAnExistingFile)
{
    const test::TempDir folder;
    // An empty file is enough, as its content doesn't matter to the check.
    test::writeFile(folder / "here", "");
    JSONData data(R"({"a": "here", "b": "gone", "c": ""})");

    for (const auto* key : {"a", "absent"})
        EXPECT_TRUE(data.validateNonEmptyRelativePathField(data, key, folder.path(), false));
    // "c" is optional but present, so its empty string is an error, and it is reported as such
    // rather than as a missing file.
    for (const auto* key : {"b", "c"})
        EXPECT_FALSE(data.validateNonEmptyRelativePathField(data, key, folder.path(), false));
    EXPECT_THAT(
        data.getValidationErrors(),
        ElementsAre(
            "Field 'b' is required to be a non-empty string pointing to an existing file. The file is missing: " +
                folder / "gone",
            "Field 'c' is required to be a non-empty string."));
}

} // namespace
} // namespace Sampler
