#include "Backend/JSON/JSONHash.h"

#include <boost/container_hash/hash.hpp>
#include <boost/property_tree/ptree.hpp>

#include <algorithm>

namespace Sampler
{
namespace
{

std::size_t hashTree(const JSONTree& tree, std::span<const std::string_view> ignoredKeys)
{
    auto hash = std::hash<std::string>()(tree.data());
    for (const auto& [key, child] : tree)
        if (std::ranges::find(ignoredKeys, key) == ignoredKeys.end())
        {
            boost::hash_combine(hash, key);
            boost::hash_combine(hash, hashTree(child, ignoredKeys));
        }
    return hash;
}

} // namespace

std::size_t hashContent(const JSONNode& node, std::span<const std::string_view> ignoredKeys)
{
    return hashTree(*node.getTreeAtPath("", JSONNode::OnPathNotFound::THROW_ERROR), ignoredKeys);
}

} // namespace Sampler
