/*
 * Takes packages one by one, runs their installation through workIn(), and turns the outcome into
 * a package status. A package ends up moved, back on the waiting list because its instrument is in
 * use, held back after a failure, or dropped with a result. The status is saved before and after
 * the work on the folders, so that a later run can tell whether an installation was already
 * started.
 */
#include "QvBackend/Download/MovingStage/QvDownloaderMovingStage.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Download/MovingStage/FolderSwap.h"
#include "QvBackend/Download/MovingStage/Installation.h"
#include "QvBackend/Download/PackageMetadata.h"
#include "QvBackend/Download/QvDownloadError.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"

#include <functional>

namespace Sampler
{
namespace
{

std::string describeUse(const QvContentPackage& package)
{
    return "Waiting until no player uses " + package.instrument->title.get();
}

} // namespace

void QvDownloaderMovingStage::process()
{
    reviewWaitingPackages();
    while (const auto package = takeNextPackage())
        runStep(package, [&] { move(package); });
}

std::string QvDownloaderMovingStage::describeObstacle(QvContentPackage& package) const
{
    const auto obstacle = QvDownloaderStage::describeObstacle(package);
    if (!obstacle.empty() || !InstrumentReadLock::existsAnywhere(package.instrumentId))
        return obstacle;
    // The text and the flag are captured by value, so the check on the drives doesn't need the
    // package.
    return askDrives(package, [metadataOnly = package.metadataOnly, use = describeUse(package)](const auto& folders)
                     { return FolderSwap(folders, metadataOnly).willReplaceFolder() ? use : ""; });
}

void QvDownloaderMovingStage::move(const Package& package)
{
    const auto folders = requireFolders(package, Result::FAILED_MOVING);
    // Read this before the status is set below. Afterwards it would be true for new installations
    // too.
    const bool isResumed = package->micPosition->getInstallationStatus() == Status::MOVING;
    if (!isResumed)
        setStatusAndSave(*package, Status::MOVING);
    // The status MOVING has to be on the disk before any folder changes, because the next run
    // relies on it to resume.
    DiskWriter::finish(QvBackendFileManager::getLibraryFilePath());

    // Holds its own copies of what it needs, because the thread that runs it may outlive the
    // models.
    const Installation installation{package->identify(), package->metadataOnly, listOtherFiles(*package), isResumed};
    try
    {
        if (!workIn(folders, std::bind_front(&Installation::run, installation)))
            return returnToWaitingList(package, describeUse(*package));
    }
    catch (const UnplayablePackage& error)
    {
        if (isHeldBackAfterFailure(package))
            return;
        reportFailedImport(error.what());
        return drop(package, Result::FAILED_IMPORTING);
    }
    catch (const std::exception& error)
    {
        if (isHeldBackAfterFailure(package))
            return;
        drop(package, Result::FAILED_MOVING);
        throw QvDownloadError(error.what());
    }

    package->micPosition->contentDirectoryPath.set(folders.own);
    // The path is set before this save. It is `own` and not `content`, so a linked folder stays
    // linked in the library.
    setStatusAndSave(*package, Status::MOVED);
    moveProcessingPackageToProcessed(package);
    // The instrument's download folder is shared by all its positions, so it can't be deleted
    // while others still have to be moved.
    if (package->instrument->hasCompletedMoving())
        deleteDownloads(folders);
}

void QvDownloaderMovingStage::deleteDownloads(const PackageFolders& folders) const
try
{
    const auto remove = [](const PackageFolders& found, const std::stop_token& stop)
    {
        runGuarded("Error", "Problem with the content installation.",
                   [&] { QvBackendFileManager::deleteFolderRecursive(found.instrumentDownloads, stop); });
    };
    workIn(folders, remove);
}
catch (const DriveNotResponding&)
{
    // The drive doesn't respond, so the downloaded files can't be deleted. The installation is complete anyway.
}

} // namespace Sampler
