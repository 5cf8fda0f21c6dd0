// For tests: creates files and folders. All functions throw an exception if something fails.

#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace test
{

/// A new, empty folder. It is deleted together with the object.
class TempDir
{
public:
    TempDir();
    ~TempDir();
    TempDir(const TempDir&) = delete;
    TempDir& operator=(const TempDir&) = delete;

    const std::filesystem::path& path() const { return root; }

    std::string operator/(std::string_view name) const { return (root / name).string(); }

private:
    std::filesystem::path root;
};

/// Writes a file. Missing parent folders are created.
void writeFile(const std::filesystem::path& path, std::string_view bytes);
std::string readFile(const std::filesystem::path& path);

/// Copies the first `size` bytes of a file to another file.
void cutFile(const std::filesystem::path& from, const std::filesystem::path& to, std::size_t size);

} // namespace test
