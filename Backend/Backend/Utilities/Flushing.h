// Brings to the disk what only the system's memory may hold yet. After a power cut a file can have its new name, and be
// empty, unless it was flushed before it got the name.

#pragma once

#include <filesystem>
#include <functional>

namespace Sampler
{

/// The names in the folder: what has been made, renamed and removed there. Throws `std::system_error`.
void flushNames(const std::filesystem::path& folder);

/// A folder with all that lies in it, or one file. Throws `std::system_error`. It may take long, so `shouldStop` is
/// asked now and then.
void flushTree(
    const std::filesystem::path& path, const std::function<bool()>& shouldStop = [] { return false; });

} // namespace Sampler
