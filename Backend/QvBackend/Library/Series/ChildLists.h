// Functions that search and empty the lists in the library. For example, a series has a list of collections, and each
// collection has a list of instruments.

#pragma once

#include "Backend/Model/ElementList.h"

#include <functional>
#include <string>
#include <vector>

namespace Sampler::ChildLists
{

template <typename Child>
std::shared_ptr<Child> withId(std::shared_ptr<Child> child, const std::string& id)
{
    child->id.set(id);
    return child;
}

/// Returns the first match, or null.
template <typename Child>
std::shared_ptr<Child> findWithId(const ElementList<Child>& children, const std::string& id)
{
    return children.find([&](const Child& child) { return child.id.equals(id); });
}

template <typename Child>
std::shared_ptr<Child> findWithTitle(const ElementList<Child>& children, const std::string& title)
{
    return children.find([&](const Child& child) { return child.title.equals(title); });
}

/// Returns the nodes for which `matches(const Node&)` returns true, in the same order. `nodes` can be a snapshot or a
/// vector.
template <typename Nodes, typename Predicate>
auto select(const Nodes& nodes, Predicate matches)
{
    std::vector<std::decay_t<decltype(*nodes.begin())>> selected;
    for (const auto& node : nodes)
        if (std::invoke(matches, *node))
            selected.push_back(node);
    return selected;
}

/// Removes the children one after the other, from the first to the last. So listeners are always called with index 0.
template <typename Child>
void removeAll(ElementList<Child>& children)
{
    for (const auto& child : children.snapshot())
        children.remove(child);
}

template <typename Child>
void resetAndRemoveAll(ElementList<Child>& children)
{
    for (const auto& child : children.snapshot())
        child->reset();
    removeAll(children);
}

} // namespace Sampler::ChildLists
