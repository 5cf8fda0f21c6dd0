#include "QvBackend/Download/PackageFolders.h"

#include "QvBackend/Download/QvContentPackage.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/OwnFolder.h"
#include "QvBackend/Library/Series/QvLibraryMicPositionModel.h"
#include "QvBackend/QvBackendConstants.h"

#include <filesystem>

namespace Sampler
{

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

} // namespace Sampler
