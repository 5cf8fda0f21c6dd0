// Files and folders for tests. Every function throws when the file system refuses.

#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace test
{

/// A new, empty folder that goes with the object.
class TempDir
{
public:
    TempDir();
    ~TempDir();
    TempDir(const TempDir&) = delete;
    TempDir& operator=(const TempDir&) = delete;

    const std::filesystem::path& path() const { return root; }

    /// The path of something inside the folder, as text.
    std::string operator/(std::string_view name) const { return (root / name).string(); }

private:
    std::filesystem::path root;
};

/// Creates the folders above the file too.
void writeFile(const std::filesystem::path& path, std::string_view bytes);
std::string readFile(const std::filesystem::path& path);

/// Writes the first `size` bytes of one file into another.
void cutFile(const std::filesystem::path& from, const std::filesystem::path& to, std::size_t size);

} // namespace test
