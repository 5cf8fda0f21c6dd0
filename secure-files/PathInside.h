// Makes sure that an archive is only unpacked into the chosen folder. Names in an archive can't be trusted, because
// they could lead to any other place.
#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

namespace securefilesystem
{

/// Returns the path to which a file from an archive can be unpacked. `entryName` is the name of the file in the
/// archive, and may contain slashes or backslashes. Returns nothing if the name is empty or absolute, if it contains
/// "..", or if a symbolic link in the folder would lead to another place. Doesn't create anything.
std::optional<std::filesystem::path> pathInside(const std::filesystem::path& folder, std::string_view entryName);

} // namespace securefilesystem
