#include "QvBackend/Download/PackageFolders.h"

#include "Backend/Utilities/FileDescriptor.h"
#include "QvBackend/Download/QvContentPackage.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/OwnFolder.h"
#include "QvBackend/Library/Series/QvLibraryMicPositionModel.h"
#include "QvBackend/QvBackendConstants.h"

#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

namespace Sampler
{

namespace
{

namespace fs = std::filesystem;

/// The system's reason when it refuses.
int tryToWriteInto(const std::string& folder)
{
    const auto path = folder + "/.disk-check";
    FileDescriptor file(path, O_WRONLY | O_CREAT | O_TRUNC);
    const int reason = file.isOpen() && file.write("?") && file.flush() ? 0 : errno;
    ::unlink(path.c_str());
    return reason;
}

} // namespace

std::optional<PackageFolders> PackageFolders::find(const QvContentPackage& package)
{
    using QvBackendConstants::Files::DOWNLOAD_DIRECTORY_RELPATH;
    const auto &instrumentId = package.instrumentId, &positionId = package.micPositionId;

    const auto base = findVolumeBasePath(package.micPosition->downloadDirectoryPath.get(), DOWNLOAD_DIRECTORY_RELPATH,
                                         instrumentId, positionId);
    if (!base || !base->starts_with('/'))
        return std::nullopt;

    const auto content = QvBackendFileManager::getContentDirPath(*base, instrumentId, positionId);
    const auto download = QvBackendFileManager::getDownloadDirPath(*base, instrumentId, positionId);
    return PackageFolders{.volume = *base,
                          .download = download,
                          .copied = download + "_copied",
                          .instrumentDownloads = *base + "/" + DOWNLOAD_DIRECTORY_RELPATH + "/" + instrumentId,
                          .content = content,
                          .incoming = content + "_new",
                          .old = content + "_old"};
}

std::string PackageFolders::describeMissingVolume() const
{
    std::error_code unreadable;
    return std::filesystem::is_directory(volume, unreadable) ? "" : "The folder " + volume + " is missing";
}

std::string PackageFolders::describeLostVolume() const
{
    if (const auto missing = describeMissingVolume(); !missing.empty())
        return missing;

    // They may be on different disks.
    for (const auto& folder : {volume, fs::path(content).parent_path().string()})
        if (const int reason = tryToWriteInto(folder);
            reason == EIO || reason == EROFS || reason == ENODEV || reason == ENXIO)
            return "Cannot write to " + folder + ": " + std::generic_category().message(reason);
    return {};
}

} // namespace Sampler
