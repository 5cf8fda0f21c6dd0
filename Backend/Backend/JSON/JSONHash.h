// Tells whether two documents say the same.

#pragma once

#include "Backend/JSON/JSONNode.h"

#include <span>

namespace Sampler
{

/// Of all keys and values from the node downwards, but for what lies under one of the ignored keys, wherever that is.
std::size_t hashContent(const JSONNode& node, std::span<const std::string_view> ignoredKeys = {});

} // namespace Sampler
