// Makes it possible to delete the unfinished files of a merge whose process was killed. To do this, each merge creates
// a lock file in the application data folder. It contains the path of the new microphone position.

#pragma once

#include <filesystem>
#include <functional>
#include <memory>

namespace Sampler
{
class FileDescriptor;
}

namespace Sampler::MicMerging
{

/// Creates a lock file and keeps it locked while the merge is running. At the end of the merge, the file is deleted. If
/// the process is killed before, the file stays, but the system unlocks it. So other processes can see that the merge
/// wasn't completed.
class MergeLockFile
{
public:
    /// Throws `std::system_error` if the lock file can't be written.
    explicit MergeLockFile(const std::filesystem::path& newPositionFolder);
    /// Deletes the lock file. Destroy this object only after the unfinished files were deleted, or after the new
    /// position was saved in the library.
    ~MergeLockFile();

    /// Returns the path of a hidden folder for the unfinished files. It is on the same disk as the new position, and
    /// only this merge uses it. The caller has to create it.
    const std::filesystem::path& getWorkingFolder() const { return workingFolder; }

private:
    const std::filesystem::path path, workingFolder;
    const std::unique_ptr<FileDescriptor> file;
};

using IsListed = std::function<bool(const std::filesystem::path& positionFolder)>;

/// Deletes the files of merges that were killed before the new position was in the library, and then the lock files of
/// these merges. If a disk is missing or a file can't be deleted, the lock file stays, so that the next call tries
/// again. Thread-safe.
void removeLeftovers(const IsListed& isListed) noexcept;

} // namespace Sampler::MicMerging
