#include "Backend/Utilities/Links.h"

namespace Sampler
{

std::filesystem::path followLinks(std::filesystem::path path)
{
    constexpr int mostLinks = 40;
    for (int count = 0; count < mostLinks; ++count)
    {
        std::error_code isNoLink;
        const auto target = std::filesystem::read_symlink(path, isNoLink);
        if (isNoLink)
            break;
        path = path.parent_path() / target;
        // If the target ends with a slash, remove it.
        if (!path.has_filename())
            path = path.parent_path();
    }
    return path;
}

} // namespace Sampler
