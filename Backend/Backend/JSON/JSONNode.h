// One node of a JSON document, with typed access to what lies below it.
//
// Every value is kept as text. Paths are relative to the node and read like "instruments[2].options.volume".
// A document and its views belong to one thread at a time, unless all of them only read.

#pragma once

#include "Backend/JSON/InvalidJSONPathError.h"

#include <boost/property_tree/ptree_fwd.hpp>

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Sampler
{

using JSONTree = boost::property_tree::ptree;

class JSONNode
{
public:
    enum class OnPathNotFound
    {
        THROW_ERROR,
        CREATE_MISSING,
        RETURN_NULL
    };

    /// The root of a new, empty document.
    JSONNode();
    /// The copy of a root has a copy of the document; the copy of a view views the same one.
    JSONNode(const JSONNode& other);
    JSONNode& operator=(const JSONNode& other);
    virtual ~JSONNode();

    const std::string& getPath() const { return nodePath; }
    std::string getAbsolutePath(std::string_view path) const;

    /// Null only with `RETURN_NULL`. Valid until the document is cleared or loaded.
    const JSONTree* getTreeAtAbsolutePath(std::string_view absolutePath, OnPathNotFound onNotFound) const;
    const JSONTree* getTreeAtPath(std::string_view path, OnPathNotFound onNotFound) const;

    /// These three ask only whether anything is at the path.
    bool hasNode(std::string_view path) const;
    bool hasValue(std::string_view path) const { return hasNode(path); }
    bool hasArrayNode(std::string_view path) const { return hasNode(path); }

    /// False for a missing node; otherwise the test of the same name in `StringUtils`.
    bool hasBooleanValue(std::string_view path) const;
    bool hasIntegerValue(std::string_view path) const;
    bool hasNumericValue(std::string_view path) const;
    bool hasVersionNumberValue(std::string_view path) const;
    bool hasNonEmptyStringValue(std::string_view path) const;

    /// Views, empty where there is no such node. A view sees later changes and keeps the document alive.
    std::shared_ptr<JSONNode> getNode(std::string_view path, bool create = false) const;
    std::shared_ptr<JSONNode> getArrayItemNode(std::string_view path, int index, bool create = false) const;
    std::shared_ptr<JSONNode> addNode(std::string_view path) { return getNode(path, true); }
    std::shared_ptr<JSONNode> addArrayNode(std::string_view path) { return getNode(path, true); }
    /// Appends an item to this node.
    std::shared_ptr<JSONNode> addArrayItemNode();
    /// Appends a copy of a node, with all that lies below it, from any document.
    std::shared_ptr<JSONNode> addArrayItemCopy(const JSONNode& source);

    /// Views on all items in one pass: the way to walk an array, since each access by index starts at its first item.
    /// A missing array throws `InvalidJSONPathError` in the first form and has no items in the second.
    std::vector<JSONNode> getArrayItems(std::string_view path) const;
    std::vector<JSONNode> tryGetArrayItems(std::string_view path) const;

    /// JSON has no node with both a value and children. Here and below, such a node keeps only its value, and views on
    /// what was under it are void.
    void dropChildrenOfValues();

    /// The number of children. A missing node throws `InvalidJSONPathError`; for `tryGetCount` it has none.
    int getCount(std::string_view path = {}) const;
    int tryGetCount(std::string_view path) const;

    /// T is `std::string`, `bool`, `float`, `double` or an integer type from `int` upwards. Throws
    /// `InvalidJSONPathError` for a missing node and `boost::property_tree::ptree_bad_data`, which names the place, for
    /// a text that is no T.
    template <typename T>
    T getValue(std::string_view path) const
    {
        return readText<T>(*resolve(path, OnPathNotFound::THROW_ERROR), path);
    }

    /// The default stands in for a missing node only: a text that is no T still throws.
    template <typename T>
    T getValue(std::string_view path, const T& defaultValue) const
    {
        const auto* found = resolve(path, OnPathNotFound::RETURN_NULL);
        return found != nullptr ? readText<T>(*found, path) : defaultValue;
    }

    std::string getValue(std::string_view path, const char* defaultValue) const
    {
        return getValue<std::string>(path, defaultValue);
    }

    /// Creates whatever is missing on the way.
    template <typename T>
    void setValue(std::string_view path, const T& value)
    {
        if constexpr (std::is_arithmetic_v<T>)
            setText(path, toText(value));
        else
            setText(path, std::string(value));
    }

    template <typename T>
    T getArrayItemValue(std::string_view path, int index) const
    {
        return getValue<T>(getItemPath(path, index));
    }

    /// The array must exist.
    template <typename T>
    void addArrayItemValue(std::string_view path, const T& value)
    {
        getExistingNode(path).addArrayItemNode()->setValue("", value);
    }

    /// Prints the whole document to the standard error stream, for diagnosis. The output is not JSON.
    void printTree() const;

protected:
    /// Makes the tree the document, and leaves the former document in it.
    void swapDocument(JSONTree& tree);

private:
    struct Document;

    JSONNode(std::shared_ptr<Document> viewed, std::string absolutePath, JSONTree& viewedTree);

    static std::string getItemPath(std::string_view path, int index);
    template <typename T>
    T readText(const JSONTree& tree, std::string_view path) const;
    template <typename T>
    static std::string toText(T value);

    JSONTree* resolve(std::string_view path, OnPathNotFound onNotFound) const;
    JSONNode getExistingNode(std::string_view path) const;
    bool hasText(std::string_view path, bool (*test)(std::string_view)) const;
    void setText(std::string_view path, std::string text);

    std::shared_ptr<Document> document;
    std::string nodePath;

    // Where a view's path led when the view was made; null in a root. Until the whole document is replaced, no node
    // goes that is still in use, so the path need not be walked again.
    JSONTree* shortcut = nullptr;
    std::uint64_t shortcutRevision = 0;
};

} // namespace Sampler
