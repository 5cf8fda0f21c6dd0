// Names in archives come from outside: unpacking must never write beyond the folder that was chosen.
#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

namespace securefilesystem
{

/// Where the entry belongs; backslashes count as separators. Nothing for an empty or absolute name, one with a ".."
/// step, and one that a symbolic link already in the folder would lead out of it. Creates nothing.
std::optional<std::filesystem::path> pathInside(const std::filesystem::path& folder, std::string_view entryName);

} // namespace securefilesystem
