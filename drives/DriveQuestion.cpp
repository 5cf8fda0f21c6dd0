#include "DriveQuestion.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/statvfs.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

constexpr int directly = O_RDONLY | O_DIRECT | O_NONBLOCK | O_CLOEXEC;

/// The path, or the nearest folder above it that exists, on this drive alone: a link to another isn't followed. The
/// path may go on inside of an archive.
int openOnDrive(const std::string& folder, const std::string& path, std::uint64_t flags)
{
    const open_how how{.flags = flags | O_CLOEXEC, .mode = 0, .resolve = RESOLVE_NO_XDEV};
    const int root = ::open(folder.c_str(), O_PATH | O_CLOEXEC);
    auto name = fs::path(path).lexically_relative(folder);
    long file = -1;
    while ((file = ::syscall(SYS_openat2, root, name.c_str(), &how, sizeof how)) < 0 &&
           (errno == ENOTDIR || errno == ENOENT) && name.has_parent_path())
        name = name.parent_path();
    ::close(root);
    return static_cast<int>(file);
}

/// False when that can't reach the disk: a folder isn't opened directly, and a small file may be kept with its name.
bool readAndClose(int file)
{
    constexpr std::size_t blockSize = 4096;
    alignas(blockSize) char block[blockSize];
    const auto count = file < 0 ? 0 : ::pread(file, block, blockSize, 0);
    ::close(file);
    return count < 0 || count == blockSize;
}

void readAnyFile(const Mount& mount, const Mounts& mounts)
{
    const auto isMountPoint = [&](const fs::path& folder)
    { return std::ranges::any_of(mounts, [&](const Mount& each) { return each.folder == folder.native(); }); };

    constexpr int mostEntries = 10'000;
    std::error_code unreadable;
    fs::recursive_directory_iterator entry(mount.folder, fs::directory_options::skip_permission_denied, unreadable);
    for (int count = 0; entry != fs::end(entry) && count < mostEntries; ++count, entry.increment(unreadable))
        if (isMountPoint(entry->path()))
            entry.disable_recursion_pending();
        else if (fs::is_regular_file(entry->symlink_status(unreadable)) &&
                 readAndClose(::open(entry->path().c_str(), directly)))
            return;
}

} // namespace

bool askDrive(const Mount& mount, const Mounts& mounts, const std::string& path)
{
    // This also mounts what an automounter has on demand, which `openOnDrive` doesn't.
    struct statvfs status;
    if (::statvfs(findServerFolder(mount, path).c_str(), &status) != 0 && errno != EACCES)
        return false;

    // What the system remembers of a drive doesn't tell whether it still answers. But a network drive's free space
    // does, and a disk's file. The path itself may not be there yet.
    if (mount.isNetworkDrive())
    {
        const int file = openOnDrive(mount.folder, path, O_PATH);
        ::fstatvfs(file, &status);
        ::close(file);
    }
    else if (!readAndClose(openOnDrive(mount.folder, path, directly)))
    {
        readAnyFile(mount, mounts);
    }
    return true;
}

} // namespace Sampler
