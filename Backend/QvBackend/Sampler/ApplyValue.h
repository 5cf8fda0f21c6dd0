// Reads the values of a JSON node into the properties of models.
//
// A value equal to the current one does nothing; any other runs the property's effect with the value as it was read,
// and notifies. Nothing is recorded for undo. A missing required key throws `InvalidJSONPathError`, a value of another
// type the conversion error of `JSONNode`, and what was applied before stays.

#pragma once

#include "Backend/JSON/JSONNode.h"
#include "Backend/Model/Property.h"
#include "QvBackend/ModelTree/KeySet.h"

#include <initializer_list>

namespace Sampler
{

/// A missing optional key leaves its property as it is.
enum class KeyPresence
{
    optional,
    required
};

template <typename T>
void applyValue(const JSONNode& node, std::string_view key, Property<T>& property,
                KeyPresence presence = KeyPresence::optional)
{
    if (presence == KeyPresence::required || node.hasValue(key))
        property.set(node.getValue<T>(key));
}

/// An array of key numbers. Numbers that are no keys are ignored.
template <>
inline void applyValue(const JSONNode& node, std::string_view key, Property<KeySet>& property, KeyPresence presence)
{
    if (presence == KeyPresence::optional && !node.hasArrayNode(key))
        return;
    KeySet keys;
    for (const auto& item : node.getArrayItems(key))
        if (const int number = item.getValue<int>(""); isKey(number))
            keys.set(static_cast<std::size_t>(number));
    property.set(keys);
}

/// `fallback` stands in for a missing key.
template <typename T>
void applyValueOr(const JSONNode& node, std::string_view key, Property<T>& property,
                  const std::type_identity_t<T>& fallback)
{
    property.set(node.getValue<T>(key, fallback));
}

/// For a value that is stored as a name. A missing key leaves the property as it is.
template <typename T, typename FromName>
void applyNamedValue(const JSONNode& node, std::string_view key, Property<T>& property, FromName fromName)
{
    if (node.hasValue(key))
        property.set(fromName(node.getValue<std::string>(key)));
}

/// One row of a table for applyValues(). It refers to its property and must not outlive it.
class ValueRow
{
public:
    template <typename T>
    ValueRow(std::string_view rowKey, Property<T>& rowProperty, KeyPresence rowPresence = KeyPresence::optional)
        : key(rowKey), property(&rowProperty), presence(rowPresence), applyTyped(&applyAs<T>)
    {
    }

    void apply(const JSONNode& node) const { applyTyped(*this, node); }

private:
    template <typename T>
    static void applyAs(const ValueRow& row, const JSONNode& node)
    {
        applyValue(node, row.key, *static_cast<Property<T>*>(row.property), row.presence);
    }

    std::string_view key;
    void* property;
    KeyPresence presence;
    void (*applyTyped)(const ValueRow&, const JSONNode&);
};

/// In the order of the rows:
///
///     applyValues(node, {{"title", layer.title, KeyPresence::required}, {"loudness", layer.loudness}});
inline void applyValues(const JSONNode& node, std::initializer_list<ValueRow> rows)
{
    for (const auto& row : rows)
        row.apply(node);
}

} // namespace Sampler
