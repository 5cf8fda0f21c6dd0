// The opcodes of one section of an SFZ text.

#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Sampler
{

/// Names and value texts in their written order, which matters: `key` overrides a `lokey` before it but none after it.
class QvSFZKeyValMap
{
public:
    using Entry = std::pair<std::string, std::string>;

    QvSFZKeyValMap() = default;
    QvSFZKeyValMap(std::initializer_list<Entry> opcodes) : entries(opcodes) {}

    bool find(std::string_view key) const;
    /// The value of the first entry with that key; empty when there is none.
    std::string at(std::string_view key) const;

    /// Replaces a value where it stands, or appends the entry.
    void set(std::string key, std::string value);
    void erase(std::string_view key);

    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }
    std::size_t size() const { return entries.size(); }
    bool empty() const { return entries.empty(); }

    bool operator==(const QvSFZKeyValMap&) const = default;

private:
    std::vector<Entry> entries;
};

} // namespace Sampler
