// A node of a JSON document, with functions to read and change everything below it.
//
// All values are stored as text. Paths begin at this node and look like "instruments[2].options.volume". Several
// threads may read a document at the same time, but only if no thread changes it.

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

    /// Creates an empty document and its root node.
    JSONNode();
    /// If `other` is the root, copies the whole document. Otherwise, the new object refers to the same node as `other`,
    /// so a change to one is visible in both.
    JSONNode(const JSONNode& other);
    JSONNode& operator=(const JSONNode& other);
    virtual ~JSONNode();

    const std::string& getPath() const { return nodePath; }
    std::string getAbsolutePath(std::string_view path) const;

    /// If the node doesn't exist, `onNotFound` decides whether these functions throw an `InvalidJSONPathError`, create
    /// the node, or return null. The result is valid until the document is cleared or loaded again.
    const JSONTree* getTreeAtAbsolutePath(std::string_view absolutePath, OnPathNotFound onNotFound) const;
    const JSONTree* getTreeAtPath(std::string_view path, OnPathNotFound onNotFound) const;

    /// These three functions do the same: they return true if there is any node at this path.
    bool hasNode(std::string_view path) const;
    bool hasValue(std::string_view path) const { return hasNode(path); }
    bool hasArrayNode(std::string_view path) const { return hasNode(path); }

    /// These functions return false if the node doesn't exist. Otherwise they check its text with functions such as
    /// StringUtils::isBoolean().
    bool hasBooleanValue(std::string_view path) const;
    bool hasIntegerValue(std::string_view path) const;
    bool hasNumericValue(std::string_view path) const;
    bool hasVersionNumberValue(std::string_view path) const;
    bool hasNonEmptyStringValue(std::string_view path) const;

    /// These functions return an object that refers to the node in this document, so you can change the document
    /// through it. It keeps the document alive. The result is null if the node doesn't exist and isn't created.
    std::shared_ptr<JSONNode> getNode(std::string_view path, bool create = false) const;
    std::shared_ptr<JSONNode> getArrayItemNode(std::string_view path, int index, bool create = false) const;
    std::shared_ptr<JSONNode> addNode(std::string_view path) { return getNode(path, true); }
    std::shared_ptr<JSONNode> addArrayNode(std::string_view path) { return getNode(path, true); }
    /// Uses this node as an array, and appends an empty item to it. Returns the item.
    std::shared_ptr<JSONNode> addArrayItemNode();
    /// Like addArrayItemNode(), but the new item is a copy of `source` and everything below it. `source` may belong to
    /// another document.
    std::shared_ptr<JSONNode> addArrayItemCopy(const JSONNode& source);

    /// Returns all items of an array. To go through an array, use this function, because getArrayItemNode() has to
    /// search for each item in a linked list. If the array doesn't exist, getArrayItems() throws
    /// `InvalidJSONPathError`, and tryGetArrayItems() returns an empty list.
    std::vector<JSONNode> getArrayItems(std::string_view path) const;
    std::vector<JSONNode> tryGetArrayItems(std::string_view path) const;

    /// JSON doesn't allow nodes that have both a value and children. This function searches this node and all nodes
    /// below it, and removes the children of such nodes. JSONNode objects that refer to the removed children become
    /// invalid.
    void dropChildrenOfValues();

    /// Returns the number of children. If the node doesn't exist, getCount() throws `InvalidJSONPathError`, and
    /// tryGetCount() returns 0.
    int getCount(std::string_view path = {}) const;
    int tryGetCount(std::string_view path) const;

    /// Returns the value at the path. T can be `std::string`, `bool`, `float`, `double`, `int`, or a larger integer
    /// type. Throws `InvalidJSONPathError` if the node doesn't exist, and `boost::property_tree::ptree_bad_data` if its
    /// text can't be converted to T.
    template <typename T>
    T getValue(std::string_view path) const
    {
        return readText<T>(*resolve(path, OnPathNotFound::THROW_ERROR), path);
    }

    /// Returns the default value if the node doesn't exist. If the node exists but its text can't be converted to T,
    /// throws an exception like the function above.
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

    /// Creates all nodes on the path that don't exist yet.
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

    /// Appends a value to an array. Throws `InvalidJSONPathError` if the array doesn't exist.
    template <typename T>
    void addArrayItemValue(std::string_view path, const T& value)
    {
        getExistingNode(path).addArrayItemNode()->setValue("", value);
    }

    /// Prints the whole document to the standard error stream, for debugging. The output isn't valid JSON.
    void printTree() const;

protected:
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

    // Points to this node in the document's tree, so that the path doesn't have to be followed every time. Null in the
    // root. The pointer is only valid while `shortcutRevision` equals the document's revision, which increases when the
    // whole document is replaced.
    JSONTree* shortcut = nullptr;
    std::uint64_t shortcutRevision = 0;
};

} // namespace Sampler
