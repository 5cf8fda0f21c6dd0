/*
 * Unpacks the metadata archive and then, unless only metadata is wanted, the samples archive. The
 * status UNPACKING is saved before the first archive is touched. After a restart, unpack()
 * recognizes by it that an earlier run may already have dealt with some archives.
 */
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

namespace
{

void extractAndDelete(const std::string& folder, bool metadataOnly, bool isResumed, const std::stop_token& stop)
{
    std::vector archives{QvContentPackage::METADATA_ARCHIVE};
    if (!metadataOnly)
        archives.push_back(QvContentPackage::SAMPLES_ARCHIVE);

    for (const auto* name : archives)
    {
        const auto archive = StringUtils::appendPath(folder, name);
        std::error_code unreadable;
        // An earlier run has already unpacked and deleted this archive.
        if (isResumed && !std::filesystem::exists(archive, unreadable))
            continue;
        ZipUtils::unzip(archive, folder, stop);
        // Write the unpacked files to the disk before the archive is deleted. Otherwise a power
        // failure could destroy both.
        flushTree(folder, [&] { return stop.stop_requested(); });
        // After a stop, the files may be incomplete. The archive stays, so that the next run can
        // unpack it again.
        if (stop.stop_requested())
            return;
        std::filesystem::remove(archive);
    }
}

} // namespace

void QvDownloaderUnpackingStage::process()
{
    reviewWaitingPackages();
    while (const auto package = takeNextPackage())
        runStep(package, [&] { unpack(package); });
}

void QvDownloaderUnpackingStage::unpack(const Package& package)
{
    const auto folders = requireFolders(package, Result::FAILED_UNPACKING);
    // Read this before the next line changes the status. Otherwise every package would seem to be
    // resumed, and a missing archive would be skipped instead of reported as an error.
    const bool isResumed = package->micPosition->getInstallationStatus() == Status::UNPACKING;
    setStatusAndSave(*package, Status::UNPACKING);
    // Wait until the new status is in the library file, because extractAndDelete() may delete an
    // archive soon.
    DiskWriter::finish(QvBackendFileManager::getLibraryFilePath());
    try
    {
        workIn(folders,
               [isResumed, metadataOnly = package->metadataOnly](const auto& found, const std::stop_token& stop)
               { extractAndDelete(found.download, metadataOnly, isResumed, stop); });
    }
    catch (const std::exception& error)
    {
        if (isHeldBackAfterFailure(package))
            return;
        const auto problem = "Cannot unpack " + package->describe();
        report(ConsoleMessageSeverity::ERROR, "Installation Error", problem, ExceptionUtils::getWhat(error));
        fail(package, Result::FAILED_UNPACKING, problem);
    }

    package->micPosition->setInstallationProgress(100);
    setStatusAndSave(*package, Status::UNPACKED);
    moveProcessingPackageToProcessed(package);
}

} // namespace Sampler
