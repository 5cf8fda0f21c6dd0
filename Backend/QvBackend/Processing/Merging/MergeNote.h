// Helps to find unfinished files if the program is killed during a merge. Each merge has a lock file in the application
// data folder, which contains the path of the new microphone position.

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

/// Creates a lock file and keeps it locked while the merge is running. If the process ends, the system unlocks the
/// file.
class MergeNote
{
public:
    /// Throws `std::system_error` if the lock file can't be written.
    explicit MergeNote(const std::filesystem::path& newPositionFolder);
    /// Deletes the lock file. Before this, the unfinished files must have been deleted, or the new position must be in
    /// the library.
    ~MergeNote();

    /// Returns the path of a hidden folder for the unfinished files. It is on the same disk as the new position, and
    /// only this merge uses it. The caller has to create it.
    const std::filesystem::path& getWorkingFolder() const { return workingFolder; }

private:
    const std::filesystem::path path, workingFolder;
    const std::unique_ptr<FileDescriptor> file;
};

using IsListed = std::function<bool(const std::filesystem::path& positionFolder)>;

/// Thread-safe. Deletes the files of merges whose process ended before the new position was in the library, and their
/// lock files. If a disk is missing or a file can't be deleted, the lock file stays for the next attempt.
void removeLeftovers(const IsListed& isListed) noexcept;

} // namespace Sampler::MicMerging
