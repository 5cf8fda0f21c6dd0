#include "Backend/Utilities/Drives.h"

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/Drive.h"
#include "Backend/Utilities/Mounts.h"

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <future>
#include <map>
#include <thread>
#include <tuple>

#include <fcntl.h>
#include <linux/openat2.h>
#include <mntent.h>
#include <poll.h>
#include <sys/statvfs.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;
using namespace std::chrono_literals;

constexpr Drive::Clock::duration networkPatience = 5s, diskPatience = 30s;
constexpr int mostLinks = 40;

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

/// What the system remembers of a drive doesn't tell whether it still answers. But a network drive's free space does,
/// where the path lies, and a disk's file's first bytes.
bool ask(const Mount& mount, const std::string& path)
{
    struct statvfs status;
    if (::statvfs(mount.folder.c_str(), &status) != 0 && errno != EACCES)
        return false;

    constexpr std::size_t blockSize = 4096;
    alignas(blockSize) char block[blockSize];
    const bool isFar = mount.isNetworkDrive();
    const int file = openOnDrive(mount.folder, path, isFar ? O_PATH : O_RDONLY | O_DIRECT | O_NONBLOCK);
    std::ignore = isFar ? ::fstatvfs(file, &status) : ::pread(file, block, blockSize, 0);
    ::close(file);
    return true;
}

/// A local disk that is mounted on demand stands in the system's table. Others are known to an automounter alone.
bool isDiskOnDemand(const Mount& mount)
{
    auto* const table = mount.type == "autofs" ? ::setmntent("/etc/fstab", "re") : nullptr;
    if (table == nullptr)
        return false;

    bool isDisk = false;
    char buffer[4096];
    for (mntent entry; ::getmntent_r(table, &entry, buffer, sizeof buffer) != nullptr;)
        if (mount.folder == entry.mnt_dir)
            isDisk = !Mount{.type = entry.mnt_type}.isNetworkDrive();
    ::endmntent(table);
    return isDisk;
}

class Table
{
public:
    /// As they are now. The system marks the open file when one has come or gone.
    std::shared_ptr<const Mounts> getMounts()
    {
        const std::lock_guard lock(mutex);
        pollfd change{.fd = file, .events = POLLPRI, .revents = 0};
        if (!mounts || ::poll(&change, 1, 0) != 0)
        {
            std::ifstream mountInfo("/proc/self/mountinfo");
            mounts = std::make_shared<const Mounts>(readMounts(mountInfo));
        }
        return mounts;
    }

    Drive& findDrive(const Mount& mount, const fs::path& path)
    {
        const auto folder = mount.hasManyServers ? mount.folder / *path.lexically_relative(mount.folder).begin()
                                                 : fs::path(mount.folder);
        const std::lock_guard lock(mutex);
        auto& drive = drives[{mount.device, folder}];
        if (!drive)
            drive = std::make_shared<Drive>([mount](const std::string& asked) { return ask(mount, asked); },
                                            mount.isNetworkDrive() && !isDiskOnDemand(mount) ? networkPatience
                                                                                             : diskPatience,
                                            [this] { tellOfReturn(); });
        return *drive;
    }

    void tellOfReturn()
    {
        const ScopedAsyncTriggering asyncTriggering;
        returns.notify();
    }

    ListenerCollectionTrigger<> returns;

private:
    const int file = ::open("/proc/self/mountinfo", O_RDONLY | O_CLOEXEC);
    std::mutex mutex;
    std::shared_ptr<const Mounts> mounts;
    std::map<std::pair<std::string, std::string>, std::shared_ptr<Drive>> drives;
};

Table& getTable()
{
    // It never ends: a host may exit while a drive is being asked.
    static auto& table = *new Table;
    return table;
}

using Question = bool (Drive::*)(const std::string& path);

/// Goes along the path, and reads a link only once the drive on which it lies has answered.
bool isEachThere(const fs::path& path, Question isThere, int linksLeft = mostLinks)
{
    const auto mounts = getTable().getMounts();
    const auto& system = findMount(*mounts, "/");
    const auto& home = findMount(*mounts, StringUtils::expandEnvironmentVariables("${HOME}"));

    fs::path reached;
    for (auto step = path.begin(); step != path.end(); ++step)
    {
        reached /= *step;
        const auto& mount = findMount(*mounts, reached);
        const bool isAsked = &mount != &system && &mount != &home && !mount.isVirtual();
        if (isAsked && !(getTable().findDrive(mount, path).*isThere)(path))
            return false;
        // Between two answers the drive may go off, and then a link can't be read. The window doesn't try.
        if (isAsked && isThere == &Drive::isThereAtOnce)
            return true;

        std::error_code isNoLink;
        auto target = reached.parent_path() / fs::read_symlink(reached, isNoLink);
        if (isNoLink)
            continue;
        while (++step != path.end())
            target /= *step;
        return linksLeft == 0 || isEachThere(target.lexically_normal(), isThere, linksLeft - 1);
    }
    return true;
}

fs::path toAbsolute(const std::string& path)
{
    std::error_code isEmpty;
    return fs::absolute(path, isEmpty).lexically_normal();
}

} // namespace

bool runWhileDriveIsThere(const std::string& path, std::function<void()> work)
{
    const auto task = std::make_shared<std::packaged_task<void()>>(std::move(work));
    auto end = task->get_future();
    const auto run = [task]
    {
        const ScopedAsyncTriggering asyncTriggering;
        (*task)();
    };
    std::thread(run).detach();
    while (end.wait_for(1s) != std::future_status::ready)
        if (!isDriveThere(path))
            return false;
    end.get();
    return true;
}

const ListenerCollection<>& getDriveReturns()
{
    return getTable().returns;
}

bool isDriveThere(const std::string& path)
{
    return isEachThere(toAbsolute(path), &Drive::isThere);
}

bool isDriveThereAtOnce(const std::string& path)
{
    return isEachThere(toAbsolute(path), &Drive::isThereAtOnce);
}

} // namespace Sampler
