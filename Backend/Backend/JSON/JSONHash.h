// Calculates hashes of JSON documents, to find out quickly whether a document has changed.

#pragma once

#include "Backend/JSON/JSONNode.h"

#include <span>

namespace Sampler
{

/// Returns a hash of all keys and values below this node. The hash also depends on their order. Nodes with one of the
/// ignored keys are left out, together with everything below them.
std::size_t hashContent(const JSONNode& node, std::span<const std::string_view> ignoredKeys = {});

} // namespace Sampler
