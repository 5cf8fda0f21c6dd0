// When a program writes a file, the system keeps the data in memory for a while. These functions write such data to the
// disk at once. Before you rename a new file, flush it. Otherwise it may have its new name but be empty after a power
// cut.

#pragma once

#include <filesystem>
#include <functional>

namespace Sampler
{

/// Flushes the list of names in this folder. Call this after you have created, renamed or removed a file, because a
/// power cut could undo the change. Throws `std::system_error` on failure.
void flushFolderEntries(const std::filesystem::path& folder);

/// Flushes a file, or a folder with everything in it. Calls `shouldStop` regularly. If `shouldStop` returns true, the
/// remaining files aren't flushed. Throws `std::system_error` on failure.
void flushTree(
    const std::filesystem::path& path, const std::function<bool()>& shouldStop = [] { return false; });

} // namespace Sampler
