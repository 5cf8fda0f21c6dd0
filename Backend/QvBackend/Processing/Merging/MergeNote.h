// A note in the application data folder for each merge that is under way, so that the next process finds what a killed
// one has left on any disk.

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

/// Its lock tells that the merge is alive, and ends with the process.
class MergeNote
{
public:
    /// Throws `std::system_error` when it can't be written.
    explicit MergeNote(const std::filesystem::path& newPositionFolder);
    /// Removes it. The files are gone, or the library lists them.
    ~MergeNote();

    /// For the unfinished files: hidden, on the same disk, and of this merge alone. It isn't made here.
    const std::filesystem::path& getWorkingFolder() const { return workingFolder; }

private:
    const std::filesystem::path path, workingFolder;
    const std::unique_ptr<FileDescriptor> file;
};

using IsListed = std::function<bool(const std::filesystem::path& positionFolder)>;

/// Removes the files of merges whose process has ended before the library listed them, and their notes. What lies on a
/// disk that is away, or can't be removed, waits for the next time. Any thread.
void removeLeftovers(const IsListed& isListed) noexcept;

} // namespace Sampler::MicMerging
