// Prevents several threads or processes from writing to a folder at the same time. Doesn't create a lock file.

#pragma once

#include <string>

namespace Sampler
{

/// The constructor waits until nobody else holds the lock, but no longer than ten seconds, because the other process
/// may be suspended. After this time, or if the file system doesn't support locks, the program continues without a
/// lock.
class [[nodiscard]] FolderLock
{
public:
    /// An empty path means the working directory.
    explicit FolderLock(const std::string& folder);
    ~FolderLock();

    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    const int descriptor;
};

} // namespace Sampler
