// Symbolic links, also those whose disk has gone.

#pragma once

#include <filesystem>

namespace Sampler
{

/// Where the path leads, if its last step is a link. Nothing needs to be there. A ring of links ends at one of them.
std::filesystem::path followLinks(std::filesystem::path path);

} // namespace Sampler
