// The opcodes of one section of an SFZ text.

#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Sampler
{

/// Keeps the opcodes in the order of the text, because this order matters: `key` replaces the value of an earlier
/// `lokey`, but not the value of a later one.
class QvSFZKeyValMap
{
public:
    using Entry = std::pair<std::string, std::string>;

    QvSFZKeyValMap() = default;
    QvSFZKeyValMap(std::initializer_list<Entry> opcodes) : entries(opcodes) {}

    bool find(std::string_view key) const;
    /// Returns the value of this opcode, or an empty string if it doesn't exist.
    std::string at(std::string_view key) const;

    /// Replaces the value if the opcode exists. Otherwise, adds the opcode at the end.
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
