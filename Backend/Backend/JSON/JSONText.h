// Writes JSON documents as text. The result is exactly the same as that of Boost's `write_json`, but this is faster,
// because Boost writes each character separately.

#pragma once

#include "Backend/JSON/JSONNode.h"

#include <functional>

namespace Sampler
{

/// Returns false if JSON can't represent the tree, because the root has a value, or because another node has both a
/// value and children. The reason is written to the standard error stream.
[[nodiscard]] bool checkFitsJSON(const JSONTree& root);

/// Before you call this function, check the tree with checkFitsJSON(). The text is passed to `take` in several
/// portions, because one large block of memory for the whole text would be much slower.
void writeJSONText(const JSONTree& root, bool pretty, const std::function<void(std::string_view portion)>& take);

} // namespace Sampler
