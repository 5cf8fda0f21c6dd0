#include "Backend/Utilities/DiskSpace.h"

#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/FileDescriptor.h"

#include <juce_core/juce_core.h>

#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

std::string describeSize(std::uint64_t bytes)
{
    return juce::File::descriptionOfSizeInBytes(static_cast<juce::int64>(bytes)).toStdString();
}

/// Creates a temporary file in the folder and calls `test` with it. Returns 0 on success. If the file can't be created
/// or the test fails, returns the reason from `errno`.
template <typename Test>
int testNewFile(const std::string& folder, Test test)
{
    const auto findReason = [&](FileDescriptor& file) { return file.isOpen() && test(file) ? 0 : errno; };

    // Use a file without a name. The system deletes it when the process ends, even if the process is killed.
    FileDescriptor nameless(folder, O_WRONLY | O_TMPFILE);
    if (const int reason = findReason(nameless); reason != EOPNOTSUPP)
        return reason;
    // FAT, NTFS and network drives don't support files without a name.
    const auto path = folder + "/.disk-check";
    FileDescriptor named(path, O_WRONLY | O_CREAT | O_TRUNC);
    if (named.isOpen())
        ::unlink(path.c_str());
    return findReason(named);
}

} // namespace

int findWriteProblem(const std::string& folder)
{
    return testNewFile(folder, [](FileDescriptor& file) { return file.write("?") && file.flush(); });
}

std::string describeMissingSpace(const std::string& folder, std::uint64_t bytes)
{
    std::error_code unknown;
    const auto space = std::filesystem::space(folder, unknown);
    if (unknown || space.available >= bytes)
        return {};
    return StringUtils::concat("needs ", describeSize(bytes), ", but only ", describeSize(space.available),
                               " are free in ", folder);
}

std::string describeFileLimit(const std::string& folder, std::uint64_t bytes)
{
    // Try to move the write position of a new file to `bytes`. If the file system doesn't support such large files, the
    // error is EINVAL. So no data has to be written.
    const int reason = testNewFile(folder, [=](FileDescriptor& file) { return file.seek(bytes); });
    return reason == EINVAL ? StringUtils::concat("needs a file of ", describeSize(bytes), ", but the drive of ",
                                                  folder, " doesn't support files of this size")
                            : std::string();
}

} // namespace Sampler
