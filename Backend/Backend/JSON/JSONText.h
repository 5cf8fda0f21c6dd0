// The text of a JSON tree, byte for byte as Boost's `write_json` gives it. That one writes character by character.

#pragma once

#include "Backend/JSON/JSONNode.h"

#include <functional>

namespace Sampler
{

/// False, with the reason on the standard error stream, for a tree with a value at its root or beside children.
[[nodiscard]] bool checkFitsJSON(const JSONTree& root);

/// For a tree that fits. The text comes in portions: finding the memory for all of a large one takes longer than
/// writing it.
void writeJSONText(const JSONTree& root, bool pretty, const std::function<void(std::string_view portion)>& take);

} // namespace Sampler
