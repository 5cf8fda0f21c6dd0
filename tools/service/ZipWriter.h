#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace service
{

/// Writes a ZIP archive. `entries` contains the name and the content of each file. If the archive already exists, it is
/// replaced, but programs that are reading it can continue. Throws an exception if something fails.
void writeZip(const std::filesystem::path& path, const std::map<std::string, std::string>& entries);

} // namespace service
