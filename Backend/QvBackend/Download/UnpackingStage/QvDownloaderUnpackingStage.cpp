#include "QvBackend/Download/UnpackingStage/QvDownloaderUnpackingStage.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/DiskWriter.h"
#include "Backend/Utilities/Flushing.h"
#include "Backend/Zip/ZipUtils.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/Series/QvLibraryMicPositionModel.h"

#include <filesystem>

namespace Sampler
{

void QvDownloaderUnpackingStage::process()
{
    reviewWaitingPackages();
    while (const auto package = takeNextPackage())
        unpack(package);
}

void QvDownloaderUnpackingStage::unpack(const Package& package)
{
    const auto folders = requireFolders(package, Result::FAILED_UNPACKING);
    if (isHeldBackByDrive(package, folders))
        return;

    const auto& folder = folders.download;
    std::vector archives{StringUtils::appendPath(folder, QvContentPackage::METADATA_ARCHIVE)};
    if (!package->metadataOnly)
        archives.push_back(StringUtils::appendPath(folder, QvContentPackage::SAMPLES_ARCHIVE));

    // An earlier run has deleted those that it had extracted.
    std::error_code ignored;
    if (package->micPosition->getInstallationStatus() == Status::UNPACKING)
        std::erase_if(archives, [&](const std::string& archive) { return !std::filesystem::exists(archive, ignored); });

    setStatusAndSave(*package, Status::UNPACKING);
    DiskWriter::finish(QvBackendFileManager::getLibraryFilePath());
    for (const auto& archive : archives)
        if (!extractAndDelete(package, archive, folder))
            return;

    package->micPosition->setInstallationProgress(100);
    setStatusAndSave(*package, Status::UNPACKED);
    moveProcessingPackageToProcessed(package);
}

bool QvDownloaderUnpackingStage::extractAndDelete(const Package& package, const std::string& archive,
                                                  const std::string& folder)
{
    try
    {
        ZipUtils::unzip(archive, folder, exitRequest);
        flushTree(folder, [this] { return exitRequest.stop_requested(); });
        throwIfExiting();
    }
    catch (const std::exception& error)
    {
        throwIfExiting();
        if (isHeldBackAfterFailure(package))
            return false;
        report(ConsoleMessageSeverity::ERROR, "Installation Error", "Cannot unpack " + archive,
               ExceptionUtils::getWhat(error));
        fail(package, Result::FAILED_UNPACKING, "Cannot unpack " + archive);
    }

    if (std::error_code error; !std::filesystem::remove(archive, error))
        fail(package, Result::FAILED_UNPACKING, "Cannot delete archive " + archive);
    return true;
}

} // namespace Sampler
