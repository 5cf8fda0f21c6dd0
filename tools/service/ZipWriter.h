// Writes the archives of a content package.

#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace service
{

/// The entries are names, taken as they are, and bytes. Whoever still reads the former file is not disturbed. Throws
/// every failure.
void writeZip(const std::filesystem::path& path, const std::map<std::string, std::string>& entries);

} // namespace service
