// Lets threads and processes take turns at the files of a folder, without leaving a lock file in it.

#pragma once

#include <string>

namespace Sampler
{

/// Waits for its turn, but for ten seconds at most: the holder may be a suspended process. After that, and on a file
/// system without locks, it locks nothing.
class [[nodiscard]] FolderLock
{
public:
    /// An empty path is the working directory.
    explicit FolderLock(const std::string& folder);
    ~FolderLock();

    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    const int descriptor;
};

} // namespace Sampler
