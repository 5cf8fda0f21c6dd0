#include "QvBackend/Files/QvContentDeliveryVolume.h"

#include "Backend/Strings/StringUtils.h"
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

/// File systems that have a size and still are no local disk.
constexpr std::string_view unsuitableTypes[] = {"9p",       "afs",  "ceph",      "cifs", "davfs", "devtmpfs",
                                                "efivarfs", "fuse", "glusterfs", "nfs",  "nfs4",  "overlay",
                                                "ramfs",    "smb3", "smbfs",     "tmpfs"};
constexpr std::string_view hiddenFolders[] = {"/boot", "/dev", "/proc", "/snap", "/sys", "/var"};

struct Mount
{
    std::string device;
    std::string folder;
    std::string type;
    bool readOnly;
};

bool liesIn(const std::string& path, std::string_view folder)
{
    return StringUtils::appendPath(path, "").starts_with(StringUtils::appendPath(folder, ""));
}

std::string unescape(std::string field)
{
    StringUtils::replaceAll(field, "\\040", " ");
    StringUtils::replaceAll(field, "\\011", "\t");
    StringUtils::replaceAll(field, "\\012", "\n");
    StringUtils::replaceAll(field, "\\134", "\\");
    return field;
}

/// A line reads: id, parent id, device, root, folder, options, any number of tags, "-", type, source, options.
std::vector<Mount> readMounts(std::istream& mountInfo)
{
    // Inside a chroot the table has no line for the root.
    std::vector<Mount> mounts{{.folder = "/", .readOnly = false}};
    for (std::string line; std::getline(mountInfo, line);)
    {
        const auto fields = StringUtils::split(line, " ");
        const auto separator = std::ranges::find(fields, "-");
        if (separator - fields.begin() < 6 || fields.end() - separator < 2)
            continue;

        // A later mount covers an earlier one at the same place.
        const auto folder = unescape(fields[4]);
        std::erase_if(mounts, [&](const Mount& earlier) { return earlier.folder == folder; });
        mounts.push_back({fields[2], folder, separator[1], fields[5].starts_with("ro")});
    }
    return mounts;
}

const Mount* findStartUpMount(const std::vector<Mount>& mounts)
{
    std::error_code ignored;
    const auto home = std::filesystem::weakly_canonical(StringUtils::expandEnvironmentVariables("${HOME}"), ignored);

    const Mount* innermost = nullptr;
    for (const auto& mount : mounts)
        if (liesIn(home, mount.folder) && (innermost == nullptr || mount.folder.size() > innermost->folder.size()))
            innermost = &mount;
    return innermost;
}

bool isLocalDisk(const Mount& mount)
{
    // Disks in user space have the type "fuseblk"; "fuse.<name>" are remote or virtual.
    return std::ranges::count(unsuitableTypes, mount.type) == 0 && !mount.type.starts_with("fuse.") &&
           std::ranges::none_of(hiddenFolders, [&](std::string_view hidden) { return liesIn(mount.folder, hidden); });
}

bool isWritableFolder(const std::string& path)
{
    // With the slash, single files that are mounted somewhere fail too.
    return ::access(StringUtils::appendPath(path, "").c_str(), W_OK) == 0;
}

/// Null for a file system without a size.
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
    const auto* startUp = findStartUpMount(mounts);

    std::set<std::string> listedDevices;
    if (startUp != nullptr)
        listedDevices.insert(startUp->device);

    QvContentDeliveryVolumes volumes;
    for (const auto& mount : mounts)
    {
        if (mount.readOnly)
            continue;

        const auto extraBase = QvBackendFileManager::getExtraVolumeBaseDirPath(mount.folder);
        if (&mount == startUp)
            volumes.push_back(describe(mount, QvBackendFileManager::getSystemVolumeBaseDirPath()));
        else if (isLocalDisk(mount) && (isWritableFolder(mount.folder) || isWritableFolder(extraBase)) &&
                 listedDevices.insert(mount.device).second)
            volumes.push_back(describe(mount, extraBase));
    }
    std::erase(volumes, nullptr);
    return volumes;
}

} // namespace Sampler
