#include "Backend/Model/ListenerRegistry.h"

#include <algorithm>

namespace Sampler
{

void ListenerRegistry::add(const ListenerKey& key, Callback callback)
{
    const std::lock_guard lock(mutex);
    const auto place = std::ranges::lower_bound(entries, key, {}, &Entry::first);
    if (place != entries.end() && place->first == key)
        place->second.swap(callback);
    else
        entries.emplace(place, key, std::move(callback));
    count = entries.size();
}

void ListenerRegistry::remove(const ListenerKey& key)
{
    Callback removed;
    const std::lock_guard lock(mutex);
    const auto place = std::ranges::lower_bound(entries, key, {}, &Entry::first);
    if (place == entries.end() || place->first != key)
        return;
    removed = std::move(place->second);
    entries.erase(place);
    count = entries.size();
}

void ListenerRegistry::clear()
{
    std::vector<Entry> removed;
    const std::lock_guard lock(mutex);
    removed.swap(entries);
    count = 0;
}

ListenerRegistry::Callback ListenerRegistry::find(const ListenerKey& key) const
{
    const std::lock_guard lock(mutex);
    const auto place = std::ranges::lower_bound(entries, key, {}, &Entry::first);
    return place != entries.end() && place->first == key ? place->second : nullptr;
}

std::vector<ListenerKey> ListenerRegistry::keys() const
{
    std::vector<ListenerKey> result;
    const std::lock_guard lock(mutex);
    result.reserve(entries.size());
    for (const auto& [key, callback] : entries)
        result.push_back(key);
    return result;
}

} // namespace Sampler
