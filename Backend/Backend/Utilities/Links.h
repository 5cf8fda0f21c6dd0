// Follows symbolic links, even if the disk to which they lead isn't connected.

#pragma once

#include <filesystem>

namespace Sampler
{

/// If the path is a symbolic link, returns the path to which it leads, whether or not a file exists there. Links to
/// other links are followed too. If they form a circle, returns one of them.
std::filesystem::path followLinks(std::filesystem::path path);

} // namespace Sampler
