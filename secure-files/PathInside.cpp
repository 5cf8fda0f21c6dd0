#include "PathInside.h"

#include "ArchivePath.h"

#include <algorithm>

namespace securefilesystem
{
namespace
{

namespace fs = std::filesystem;

/// Returns true if the link leads to a place inside the folder. Returns false if the target doesn't exist, because
/// writing to the link would create the target, perhaps outside the folder.
bool linkStaysInside(const fs::path& link, const fs::path& folder)
{
    std::error_code error;
    const auto target = fs::canonical(link, error);
    if (error)
        return false;
    const auto root = fs::canonical(folder);
    return std::ranges::mismatch(root, target).in1 == root.end();
}

} // namespace

std::optional<fs::path> pathInside(const fs::path& folder, std::string_view entryName)
{
    if (!isRelativePath(entryName) || entryName.find('\0') != std::string_view::npos)
        return std::nullopt;

    const auto root = folder.empty() ? fs::path(".") : folder;
    auto path = root;
    for (const auto& step : fs::path(withSlashes(entryName)))
    {
        path /= step;
        if (step == ".." || (fs::is_symlink(path) && !linkStaysInside(path, root)))
            return std::nullopt;
    }
    return path;
}

} // namespace securefilesystem
