/*
 * Writes a property tree as JSON with two functions that call each other down the tree and append
 * to one buffer. checkFitsJSON() has to come first, because the writer silently drops the value of
 * a node that has children. The buffer is handed over whenever a finished node leaves it at or
 * above the portion size, and once more at the end.
 */
#include "Backend/JSON/JSONText.h"

#include <boost/property_tree/ptree.hpp>

#include <algorithm>
#include <iostream>

namespace Sampler
{
namespace
{

constexpr std::size_t indentWidth = 4;
// This is a threshold, not a maximum: a longer string still goes out in one piece.
constexpr std::size_t portionSize = 64 * 1024;

// The parameter must be unsigned. As negative numbers, the bytes of non-ASCII characters would
// count as control characters.
bool needsEscape(unsigned char character)
{
    return character < ' ' || character == '"' || character == '/' || character == '\\';
}

std::string escape(unsigned char character)
{
    // Both lists must keep the same order, since an index in one is used in the other.
    constexpr std::string_view named = "\b\f\n\r\t\"/\\", names = "bfnrt\"/\\", digits = "0123456789ABCDEF";
    if (const auto index = named.find(static_cast<char>(character)); index != std::string_view::npos)
        return {'\\', names[index]};
    return {'\\', 'u', '0', '0', digits[character / 16], digits[character % 16]};
}

// A single named child makes the node an object, and its unnamed children then get the key "".
bool isArray(const JSONTree& tree)
{
    return std::all_of(tree.begin(), tree.end(), [](const auto& child) { return child.first.empty(); });
}

bool hasValuesOnlyInLeaves(const JSONTree& tree)
{
    const auto holdsBelow = [](const auto& child) { return hasValuesOnlyInLeaves(child.second); };
    return tree.empty() || (tree.data().empty() && std::all_of(tree.begin(), tree.end(), holdsBelow));
}

struct TextWriter
{
    void writeString(std::string_view rest)
    {
        text += '"';
        for (auto special = std::ranges::find_if(rest, needsEscape); special != rest.end();
             special = std::ranges::find_if(rest, needsEscape))
        {
            text.append(rest.begin(), special).append(escape(*special));
            rest = {special + 1, rest.end()};
        }
        text.append(rest) += '"';
    }

    void beginLine(std::size_t depth)
    {
        if (pretty)
            (text += '\n').append(indentWidth * depth, ' ');
    }

    void writeNode(const JSONTree& tree, std::size_t depth)
    {
        // Without children, even an empty array or object is written as a string.
        if (tree.empty())
            writeString(tree.data());
        else
            writeChildren(tree, depth, !isArray(tree));
        if (text.size() >= portionSize)
            handOver();
    }

    void writeChildren(const JSONTree& tree, std::size_t depth, bool withKeys)
    {
        text += withKeys ? '{' : '[';
        for (const auto& [key, child] : tree)
        {
            // Compares addresses, because keys can repeat.
            if (&child != &tree.front().second)
                text += ',';
            beginLine(depth + 1);
            if (withKeys)
            {
                writeString(key);
                text += pretty ? ": " : ":";
            }
            writeNode(child, depth + 1);
        }
        beginLine(depth);
        text += withKeys ? '}' : ']';
    }

    void handOver()
    {
        take(text);
        // The buffer is reused, so `take` must not keep the view after it returns.
        text.clear();
    }

    const bool pretty;
    const std::function<void(std::string_view)>& take;
    std::string text{};
};

} // namespace

bool checkFitsJSON(const JSONTree& root)
{
    if (root.data().empty() && hasValuesOnlyInLeaves(root))
        return true;
    std::cerr << "<unspecified file>: ptree contains data that cannot be represented in JSON format";
    return false;
}

void writeJSONText(const JSONTree& root, bool pretty, const std::function<void(std::string_view)>& take)
{
    TextWriter writer{pretty, take};
    // The root is always written as an object, even if it is empty or its children have no names.
    writer.writeChildren(root, 0, true);
    writer.text += '\n';
    writer.handOver();
}

} // namespace Sampler
