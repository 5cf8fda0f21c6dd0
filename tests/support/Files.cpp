#include "Files.h"

#include <cstdlib>
#include <fstream>
#include <sstream>

namespace test
{

TempDir::TempDir()
{
    auto pattern = (std::filesystem::temp_directory_path() / "vesk-test-XXXXXX").string();
    if (mkdtemp(pattern.data()) == nullptr)
        throw std::runtime_error("Cannot create " + pattern);
    root = pattern;
}

TempDir::~TempDir()
{
    std::error_code ignored;
    std::filesystem::remove_all(root, ignored);
}

void writeFile(const std::filesystem::path& path, std::string_view bytes)
{
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    if (!(file << bytes << std::flush))
        throw std::runtime_error("Cannot write " + path.string());
}

std::string readFile(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error("Cannot read " + path.string());
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return std::move(bytes).str();
}

void cutFile(const std::filesystem::path& from, const std::filesystem::path& to, std::size_t size)
{
    writeFile(to, readFile(from).substr(0, size));
}

} // namespace test
