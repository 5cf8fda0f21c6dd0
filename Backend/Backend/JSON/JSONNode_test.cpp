/*
 * Parses short JSON texts and checks how JSONData and JSONNode resolve paths, create nodes,
 * convert values, and behave when copied or when their document goes away. The tests tell three
 * failures apart: InvalidJSONPathError for a missing element, std::invalid_argument for an index
 * that can't be used, and ptree_bad_data for a value that doesn't convert. Getters with a default
 * or a "try" prefix must give a fallback for missing elements instead.
 */
#include "Backend/JSON/JSONData.h"

#include "support/DecimalCommaLocale.h"

#include <boost/property_tree/exceptions.hpp>
#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using boost::property_tree::ptree_bad_data;

auto throwsPathError(const std::string& message)
{
    // Compares the whole message, so a change of its wording fails the tests.
    return testing::Throws<InvalidJSONPathError>(testing::Property(&InvalidJSONPathError::getMessage, message));
}

TEST(JSONNode, PathsCanContainObjectMembersAndArrayItems)
{
    const JSONData data(R"({"a": {"items": [{"x": 0}, {"x": 1}, {"x": 2}, {"x": 3}]}, "b": 4, "b": 5, "b": 6})");
    // Tolerated spellings are a trailing dot, a space inside the brackets and text after them.
    // Array items have empty names, so the empty part in "a.items..x" finds the first item. Of
    // several members named "b", the first one counts.
    const std::pair<const char*, int> cases[] = {{"a.items[0].x", 0}, {"a.items[1].x.", 1}, {"a.items[ 2]z.x", 2},
                                                 {"a.items[3].x", 3}, {"a.items..x", 0},    {"b", 4}};
    for (const auto& [path, value] : cases)
    {
        EXPECT_EQ(data.getValue<int>(path), value) << path;
        EXPECT_EQ(JSONData(data).getValue<int>(path), value) << path;
    }

    // The item is reached in two steps, but its path must still begin at the root.
    const auto item = data.getNode("a")->getArrayItemNode("items", 2);
    EXPECT_EQ(item->getAbsolutePath("x"), "a.items[2].x");
    EXPECT_EQ(item->getAbsolutePath(""), "a.items[2]");
    EXPECT_EQ(item->getValue<int>("x"), 2);
    EXPECT_EQ(data.getArrayItems("a.items").at(3).getPath(), "a.items[3]");
    EXPECT_EQ(data.getArrayItems("a.items").at(3).getValue<int>("x"), 3);
}

TEST(JSONNode, AMissingPathThrowsOrGivesNothingAndChangesNothing)
{
    JSONData data(R"({"items": [1, 2]})");
    // Compared at the end, to show that none of the calls below left a node behind.
    const auto before = data.getData();

    // The message names the first part that is missing, "a", not the whole path.
    EXPECT_THAT([&] { data.getValue<int>("a.b"); }, throwsPathError("Cannot find element for name: a"));
    EXPECT_THAT([&] { data.getValue<int>("items[5]"); },
                throwsPathError("Cannot find array item element with index: 5"));
    EXPECT_THROW(data.getCount("a"), InvalidJSONPathError);
    EXPECT_THROW(data.addArrayItemValue("a", 1), InvalidJSONPathError);
    // A bad index inside a path throws even from hasNode(), whereas getArrayItemNode() below takes
    // -1 as a missing item.
    EXPECT_THROW(data.hasNode("items[x]"), std::invalid_argument);
    EXPECT_THROW(data.setValue("items[-1]", 1), std::invalid_argument);

    EXPECT_EQ(data.getValue("a.b", 7), 7);
    EXPECT_EQ(data.tryGetCount("a"), 0);
    EXPECT_TRUE(data.tryGetArrayItems("a").empty());
    EXPECT_EQ(data.getArrayItemNode("items", 2), nullptr);
    EXPECT_EQ(data.getArrayItemNode("items", -1), nullptr);
    EXPECT_FALSE(data.hasIntegerValue("a"));
    EXPECT_EQ(data.getData(), before);
}

TEST(JSONNode, WritingCreatesMissingNodes)
{
    JSONNode root;
    // Index 2 in a missing array also creates items 0 and 1, so the 9 becomes item 3 and the added
    // node item 4.
    root.setValue("engine.items[2].pages", 5);
    root.addArrayItemValue("engine.items", 9);
    const auto added = root.getNode("engine.items")->addArrayItemNode();
    added->setValue("name", "last");

    EXPECT_EQ(root.getCount("engine.items"), 5);
    EXPECT_EQ(root.getValue<int>("engine.items[2].pages"), 5);
    EXPECT_EQ(root.getArrayItemValue<int>("engine.items", 3), 9);
    EXPECT_EQ(added->getPath(), "engine.items[4]");
    EXPECT_EQ(root.getValue("engine.items[4].name", "none"), "last");
}

template <typename T>
void expectStoredAs(T value, const char* text)
{
    JSONNode root;
    root.setValue("x", value);
    // Reading the value as a string shows the stored text itself.
    EXPECT_EQ(root.getValue<std::string>("x"), text);
    EXPECT_EQ(root.getValue<T>("x"), value);
}

TEST(JSONNode, ValuesAreStoredExactlyRegardlessOfTheHostsLocale)
{
    const test::DecimalCommaLocale host;
    expectStoredAs(true, "true");
    expectStoredAs(-12, "-12");
    // This is above 2147483647, so a detour through a 32-bit int would change it.
    expectStoredAs(4000000000u, "4000000000");
    expectStoredAs(1LL << 40, "1099511627776");
    expectStoredAs(0.5f, "0.5");
    // A float needs up to nine significant digits to be restored exactly, and a double up to 17.
    expectStoredAs(0.1f, "0.100000001");
    expectStoredAs(0.1, "0.10000000000000001");
    expectStoredAs(-1e-300, "-1e-300");
}

TEST(JSONNode, ADefaultDoesNotReplaceAnUnreadableValue)
{
    const JSONData data(R"({"one": " 1 ", "yes": "yes", "fraction": 1.5, "huge": 99999999999, "empty": ""})");

    EXPECT_TRUE(data.getValue("one", false));
    EXPECT_EQ(data.getValue("one", 0), 1);
    EXPECT_THROW(data.getValue("yes", false), ptree_bad_data);
    // These members exist but don't fit an int, so the default 0 must not hide them.
    for (const auto* key : {"fraction", "huge", "empty"})
        EXPECT_THROW(data.getValue(key, 0), ptree_bad_data) << key;
}

TEST(JSONNode, CopiesOfTheRootAreIndependentAndCopiesOfOtherNodesAreNot)
{
    JSONData original(R"({"a": {"x": 1}})");
    JSONData copy = original;
    // This copies the node object, not its data, so the 3 written through it arrives in the
    // original.
    JSONNode viewCopy = *original.getNode("a");

    copy.setValue("a.x", 2);
    viewCopy.setValue("x", 3);

    EXPECT_EQ(copy.getValue<int>("a.x"), 2);
    EXPECT_EQ(original.getValue<int>("a.x"), 3);
}

TEST(JSONNode, ANodeCanStillBeUsedAfterItsDocumentIsReloadedOrDestroyed)
{
    auto data = std::make_unique<JSONData>(R"({"a": {"x": 1}})");
    const auto view = data->getNode("a");

    // The member "a" now comes second, so a view that relied on its old position or old tree
    // wouldn't read 2.
    data->loadData(R"({"b": 0, "a": {"x": 2}})");
    EXPECT_EQ(view->getValue<int>("x"), 2);

    data->clear();
    data.reset();
    EXPECT_FALSE(view->hasValue("x"));
}

TEST(JSONNode, AnAppendedCopyIsWholeAndIndependentOfItsSource)
{
    JSONData source(R"({"a": {"x": 1, "list": [2, 3]}})");
    JSONNode target;
    target.addArrayNode("items")->addArrayItemCopy(*source.getNode("a"));
    // Changing the source after the copy shows that the target shares no data with it.
    source.setValue("a.x", 4);

    EXPECT_EQ(target.getValue<int>("items[0].x"), 1);
    EXPECT_EQ(target.getValue<int>("items[0].list[1]"), 3);
}

TEST(JSONNode, PrintsTheWholeDocumentFromAnyNode)
{
    testing::internal::CaptureStderr();
    JSONData(R"({"a": {"x": 1}, "b": 2})").getNode("b")->printTree();
    // The tree stores values as text, so the numbers appear in quotes.
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "{\n  \"a\": \n  {\n    \"x\": \"1\"\n   },\n  \"b\": \"2\"\n }");
}

} // namespace
} // namespace Sampler
