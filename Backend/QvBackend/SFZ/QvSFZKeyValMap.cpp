/*
 * Searches a vector of pairs from front to back and compares names exactly, including their case.
 */
#include "QvBackend/SFZ/QvSFZKeyValMap.h"

#include <algorithm>

namespace Sampler
{

bool QvSFZKeyValMap::find(std::string_view key) const
{
    return std::ranges::find(entries, key, &Entry::first) != entries.end();
}

// A missing opcode and an empty value give the same result here; find() tells them apart.
std::string QvSFZKeyValMap::at(std::string_view key) const
{
    const auto found = std::ranges::find(entries, key, &Entry::first);
    return found != entries.end() ? found->second : std::string();
}

// A replaced value keeps its old position. To move a repeated opcode to the end, the SFZ parser
// calls erase() first.
void QvSFZKeyValMap::set(std::string key, std::string value)
{
    if (const auto found = std::ranges::find(entries, key, &Entry::first); found != entries.end())
        found->second = std::move(value);
    else
        entries.emplace_back(std::move(key), std::move(value));
}

void QvSFZKeyValMap::erase(std::string_view key)
{
    std::erase_if(entries, [key](const Entry& entry) { return entry.first == key; });
}

} // namespace Sampler
