#include "QvBackend/Download/PackageFolders.h"

#include "Backend/Utilities/DiskSpace.h"
#include "Backend/Utilities/FileDescriptor.h"
#include "Backend/Utilities/Links.h"
#include "Drives.h"
#include "QvBackend/Download/QvContentPackage.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/OwnFolder.h"
#include "QvBackend/Library/Series/QvLibraryMicPositionModel.h"
#include "QvBackend/QvBackendConstants.h"

#include <algorithm>
#include <filesystem>

#include <sys/stat.h>

namespace Sampler
{

namespace
{

namespace fs = std::filesystem;

/// Returns a path next to the folder. The name contains the player's name, because a simpler name could already belong
/// to one of the user's own files.
std::string getPathBeside(const fs::path& folder, const std::string& purpose)
{
    return (folder.parent_path() / (".vesk-player-" + purpose + "-" + folder.filename().string())).string();
}

/// Returns true if the file is in the folder or below. Follows links, because a folder can have several paths.
bool liesIn(const std::string& file, const std::string& folder)
{
    const auto resolve = [](const fs::path& path)
    {
        std::error_code unreadable;
        const auto resolved = fs::weakly_canonical(path, unreadable);
        return (unreadable ? path.lexically_normal() : resolved).string();
    };
    // If the file's drive doesn't respond, return false: the folder's drive has just responded, so the file is on
    // another drive. Without this check, resolve() would block the thread.
    return !file.empty() && isDriveThere(file) && resolve(file).starts_with(resolve(folder) + "/");
}

bool areOnSameDisk(const std::string& first, const std::string& second)
{
    struct stat firstStatus = {}, secondStatus = {};
    return ::stat(first.c_str(), &firstStatus) == 0 && ::stat(second.c_str(), &secondStatus) == 0 &&
           firstStatus.st_dev == secondStatus.st_dev;
}

} // namespace

std::optional<PackageFolders> PackageFolders::find(const QvContentPackage& package)
{
    return find(package, package.micPosition->downloadDirectoryPath.get());
}

std::optional<PackageFolders> PackageFolders::find(const QvContentPackage& package, const std::string& downloadFolder)
{
    using QvBackendConstants::Files::DOWNLOAD_DIRECTORY_RELPATH;
    const auto &instrumentId = package.instrumentId, &positionId = package.micPositionId;

    const auto base = findVolumeBasePath(downloadFolder, DOWNLOAD_DIRECTORY_RELPATH, instrumentId, positionId);
    if (!base || !base->starts_with('/'))
        return std::nullopt;

    const auto own = QvBackendFileManager::getContentDirPath(*base, instrumentId, positionId);
    const auto download = QvBackendFileManager::getDownloadDirPath(*base, instrumentId, positionId);
    return PackageFolders{.volume = *base,
                          .download = download,
                          .copied = download + "_copied",
                          .instrumentDownloads = *base + "/" + DOWNLOAD_DIRECTORY_RELPATH + "/" + instrumentId,
                          .own = own,
                          .content = own,
                          .incoming = own + "_new",
                          .old = own + "_old"};
}

void PackageFolders::followLink()
{
    content = followLinks(own).string();
    if (content == own)
        return;
    incoming = getPathBeside(content, "new");
    old = getPathBeside(content, "old");
}

std::string PackageFolders::describeMissingVolume() const
{
    std::error_code unreadable;
    const auto exists = [&](const fs::path& folder) { return fs::is_directory(folder, unreadable); };
    if (!exists(volume))
        return "The folder " + volume + " is missing";
    // While the folder of an installed position is being replaced, a link to it can be broken. That doesn't mean that
    // its disk is missing.
    if (exists(incoming) || exists(old))
        return {};
    for (fs::path folder = own; folder.native().size() > volume.size(); folder = folder.parent_path())
        if (fs::is_symlink(folder, unreadable) && !exists(folder))
            return "The folder " + followLinks(folder).string() + " is missing";
    return {};
}

bool PackageFolders::needCopy() const
{
    std::error_code unreadable;
    return fs::exists(download, unreadable) && !areOnSameDisk(download, fs::path(content).parent_path());
}

std::string PackageFolders::describeLostVolume() const
{
    if (const auto missing = describeMissingVolume(); !missing.empty())
        return missing;

    // Check both folders, because they may be on different disks.
    for (const auto& folder : {volume, fs::path(content).parent_path().string()})
        if (const int reason = findWriteProblem(folder); isDiskLost(reason))
            return "Cannot write to " + folder + ": " + std::generic_category().message(reason);
    return {};
}

std::string PackageFolders::describeInstallationObstacle(std::int64_t size) const
{
    // Check the place where the content will be installed. It may be on a different disk from the download, and the
    // user may not be allowed to write there.
    auto beside = fs::path(content).parent_path();
    while (!fs::exists(beside))
        beside = beside.parent_path();
    if (const int reason = findWriteProblem(beside); reason != 0)
        return "Cannot write to " + beside.string() + ": " + std::generic_category().message(reason);

    const auto bytes = static_cast<std::uint64_t>(size);
    for (const auto& folder : {download, beside.string()})
        if (const auto problem = describeFileLimit(folder, bytes); !problem.empty())
            return "The download " + problem;
    const auto missing = areOnSameDisk(download, beside) ? "" : describeMissingSpace(beside, bytes);
    return missing.empty() ? "" : "The download " + missing;
}

bool PackageFolders::containsAnyFile(const std::vector<std::string>& files, const std::string& folder)
{
    std::error_code unreadable;
    return fs::exists(folder, unreadable) &&
           std::ranges::any_of(files, [&](const std::string& file) { return liesIn(file, folder); });
}

} // namespace Sampler
