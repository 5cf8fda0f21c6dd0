/*
 * Defines fsync() and rename() for the process and passes the calls on to the system. While
 * watching is on, a successful fsync() records the state of the file, and a successful rename()
 * into the watched folder compares the renamed files with these records. Files without a matching
 * record are added to `lost`. LowerLayer instead makes rename() fail for one folder. The state is
 * global, because the C functions have no object to keep it in.
 */
#include "PowerCut.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <map>
#include <mutex>
#include <tuple>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace
{

namespace fs = std::filesystem;

using Identity = std::pair<dev_t, ino_t>;
using Content = std::tuple<off_t, time_t, long>;

std::atomic<bool> isWatching = false;
std::mutex mutex;
std::string watchedFolder;
// The key is device and inode, because a rename changes the path but not these.
std::map<Identity, Content> flushed;
std::vector<std::string> lost;
std::string lowerFolder;
Identity lowerIdentity;

Identity identify(const struct stat& status)
{
    return {status.st_dev, status.st_ino};
}

// Stands for the content: writing after a flush changes the size or the time, so the old record no
// longer matches.
Content describe(const struct stat& status)
{
    return {status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

void noteFlush(int descriptor)
{
    struct stat status;
    if (::fstat(descriptor, &status) != 0)
        return;
    const std::lock_guard lock(mutex);
    flushed[identify(status)] = describe(status);
}

void noteName(const fs::path& path)
{
    struct stat status;
    if (::lstat(path.c_str(), &status) != 0)
        return;
    if (S_ISDIR(status.st_mode))
        for (const auto& entry : fs::directory_iterator(path))
            noteName(entry.path());

    // Locked only after the recursion, because a thread can't lock this mutex twice.
    const std::lock_guard lock(mutex);
    const auto found = flushed.find(identify(status));
    if (S_ISREG(status.st_mode) && (found == flushed.end() || found->second != describe(status)))
        lost.push_back(path);
}

} // namespace

#pragma GCC visibility push(default)
extern "C"
{
    int fsync(int descriptor)
    {
        // Uses the system call directly, because fsync() would call this function again.
        const auto result = static_cast<int>(::syscall(SYS_fsync, descriptor));
        if (result == 0 && isWatching)
            noteFlush(descriptor);
        return result;
    }

    int rename(const char* from, const char* to) noexcept
    {
        struct stat status;
        // Compares the identity too, because a different folder at the same path may be renamed.
        if (from == lowerFolder && ::stat(from, &status) == 0 && identify(status) == lowerIdentity)
        {
            errno = EXDEV;
            return -1;
        }
        const int result = ::renameat(AT_FDCWD, from, AT_FDCWD, to);
        if (result == 0 && isWatching && std::string_view(to).starts_with(watchedFolder))
            noteName(to);
        return result;
    }
}
#pragma GCC visibility pop

namespace test
{

PowerCut::PowerCut(const fs::path& folder)
{
    const std::lock_guard lock(mutex);
    // With the folder /tmp/a, the slash keeps /tmp/ab from matching.
    watchedFolder = folder.string() + "/";
    flushed.clear();
    lost.clear();
    isWatching = true;
}

PowerCut::~PowerCut()
{
    isWatching = false;
}

std::vector<std::string> PowerCut::lostFiles() const
{
    const std::lock_guard lock(mutex);
    return lost;
}

LowerLayer::LowerLayer(const fs::path& folder)
{
    struct stat status;
    if (::stat(folder.c_str(), &status) == 0)
        lowerIdentity = identify(status);
    lowerFolder = folder.string();
}

LowerLayer::~LowerLayer()
{
    lowerFolder.clear();
}

} // namespace test
