#include "QvBackend/Files/QvContentDeliveryVolume.h"

#include "Backend/Strings/StringUtils.h"
#include "Mounts.h"
#include "QvBackend/Files/QvBackendFileManager.h"

#include <algorithm>
#include <filesystem>
#include <istream>
#include <set>

#include <sys/statvfs.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

constexpr std::string_view hiddenFolders[] = {"/boot", "/dev", "/proc", "/snap", "/sys", "/var"};

const Mount& findStartUpMount(const Mounts& mounts)
{
    std::error_code ignored;
    return findMount(mounts,
                     std::filesystem::weakly_canonical(StringUtils::expandEnvironmentVariables("${HOME}"), ignored));
}

bool isLocalDisk(const Mount& mount)
{
    return !mount.isNetworkDrive() && !mount.isVirtual() &&
           std::ranges::none_of(hiddenFolders, [&](std::string_view hidden) { return liesIn(mount.folder, hidden); });
}

bool isWritableFolder(const std::string& path)
{
    // Add a slash, because then access() only succeeds for folders. Single files can be mounted too, but nothing can be
    // installed in them.
    return ::access(StringUtils::appendPath(path, "").c_str(), W_OK) == 0;
}

/// Returns null if the file system doesn't have a size, like "/proc".
std::unique_ptr<QvContentDeliveryVolume> describe(const Mount& mount, const std::string& contentFolder)
{
    struct statvfs status = {};
    if (::statvfs(mount.folder.c_str(), &status) != 0 || status.f_blocks == 0)
        return nullptr;

    auto volume = std::make_unique<QvContentDeliveryVolume>();
    volume->name = mount.folder == "/" ? mount.folder : std::filesystem::path(mount.folder).filename().string();
    volume->totalCapacity = static_cast<std::int64_t>(status.f_blocks * status.f_frsize);
    volume->availableCapacity = static_cast<std::int64_t>(status.f_bavail * status.f_frsize);
    volume->contentFolder = contentFolder;
    return volume;
}

} // namespace

QvContentDeliveryVolumes findContentDeliveryVolumes(std::istream& mountInfo)
{
    const auto mounts = readMounts(mountInfo);
    const auto& startUp = findStartUpMount(mounts);

    std::set<std::string> listedDevices{startUp.device};

    QvContentDeliveryVolumes volumes;
    for (const auto& mount : mounts)
    {
        if (mount.readOnly)
            continue;

        const auto extraBase = QvBackendFileManager::getExtraVolumeBaseDirPath(mount.folder);
        if (&mount == &startUp)
            volumes.push_back(describe(mount, QvBackendFileManager::getSystemVolumeBaseDirPath()));
        else if (isLocalDisk(mount) && (isWritableFolder(mount.folder) || isWritableFolder(extraBase)) &&
                 listedDevices.insert(mount.device).second)
            volumes.push_back(describe(mount, extraBase));
    }
    std::erase(volumes, nullptr);
    return volumes;
}

} // namespace Sampler
