/*
 * Compares the text and the refusals of the JSON writer with those of Boost, for one long document
 * and for thousands of small random trees.
 */
#include "Backend/JSON/JSONText.h"

#include <boost/property_tree/json_parser.hpp>
#include <gtest/gtest.h>

#include <optional>
#include <random>
#include <sstream>

namespace Sampler
{
namespace
{

// Gives zero to three bytes of any value, including control characters and invalid UTF-8.
std::string randomText(std::mt19937& random)
{
    std::string text(random() % 4, 0);
    for (char& character : text)
        character = static_cast<char>(random());
    return text;
}

/// Returns a tree with objects, arrays and mixtures of both. Sometimes a node has a value although JSON doesn't allow
/// it there.
JSONTree randomTree(std::mt19937& random, int depth)
{
    JSONTree tree;
    const bool hasKeys = random() % 2 == 0;
    // At depth 3 this is a remainder of division by 1, so the count is 0 and the recursion ends.
    for (auto count = random() % (4 - depth); count > 0; --count)
        tree.push_back({hasKeys ? randomText(random) : "", randomTree(random, depth + 1)});
    if ((depth > 0 && tree.empty()) || random() % 20 == 0)
        tree.data() = randomText(random);
    return tree;
}

std::optional<std::string> textFromBoost(const JSONTree& tree, bool pretty)
{
    try
    {
        std::ostringstream stream;
        boost::property_tree::write_json(stream, tree, pretty);
        return stream.str();
    }
    catch (const boost::property_tree::json_parser_error&)
    {
        // A refusal becomes an empty result, so it can be compared with that of ownText().
        return std::nullopt;
    }
}

std::optional<std::string> ownText(const JSONTree& tree, bool pretty)
{
    if (!checkFitsJSON(tree))
        return std::nullopt;
    std::string text;
    writeJSONText(tree, pretty, [&](std::string_view portion) { text += portion; });
    return text;
}

TEST(JSONText, ALongTextIsCompleteIfItIsWrittenInPortions)
{
    JSONTree tree;
    // The strings add up to 499500 characters, which takes several portions of 64 KiB.
    for (int number = 0; number < 1000; ++number)
        tree.put(std::to_string(number) + ".text", std::string(number, 'x'));
    // Unlike EXPECT_EQ, this doesn't print both long texts on failure.
    EXPECT_TRUE(ownText(tree, true) == textFromBoost(tree, true));
}

TEST(JSONText, IsIdenticalToTheOutputOfBoost)
{
    // checkFitsJSON() reports each refused tree on stderr, which would flood the test output.
    testing::internal::CaptureStderr();
    // The fixed seed gives the same trees in each run.
    std::mt19937 random(1);
    for (int run = 0; run < 3000 && !HasFailure(); ++run)
    {
        const JSONTree tree = randomTree(random, 0);
        for (const bool pretty : {true, false})
            EXPECT_EQ(ownText(tree, pretty), textFromBoost(tree, pretty));
    }
    testing::internal::GetCapturedStderr();
}

} // namespace
} // namespace Sampler
