#include "QvBackend/Download/MovingStage/QvDownloaderMovingStage.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Download/MovingStage/FolderSwap.h"
#include "QvBackend/Download/PackageMetadata.h"
#include "QvBackend/Download/QvDownloadError.h"
#include "QvBackend/Files/InstrumentUse.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"

#include <filesystem>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

constexpr auto ERROR_TITLE = "Error";
constexpr auto ERROR_TEXT = "Problem with the content installation.";

std::string describeUse(const QvContentPackage& package)
{
    return "Waiting until no program has " + package.instrument->title.get() + " loaded";
}

} // namespace

void QvDownloaderMovingStage::process()
{
    reviewWaitingPackages();
    while (const auto package = takeNextPackage())
    {
        const auto folders = requireFolders(package, Result::FAILED_MOVING);
        if (isHeldBackByDrive(package, folders))
            continue;
        try
        {
            if (!install(package, folders))
                continue;
            // Apart from the renames, for which somebody may wait: a busy disk takes seconds.
            FolderSwap(folders, package->metadataOnly).flush();
        }
        catch (const std::exception& error)
        {
            if (isHeldBackAfterFailure(package))
                continue;
            drop(package, Result::FAILED_MOVING);
            throw QvDownloadError(error.what());
        }
        finish(package, folders);
    }
}

std::string QvDownloaderMovingStage::describeObstacle(QvContentPackage& package, const PackageFolders& folders) const
{
    auto obstacle = QvDownloaderStage::describeObstacle(package, folders);
    if (obstacle.empty() && FolderSwap(folders, package.metadataOnly).willReplaceFolder() &&
        InstrumentUse::existsAnywhere(package.instrumentId))
        obstacle = describeUse(package);
    return obstacle;
}

bool QvDownloaderMovingStage::install(const Package& package, const PackageFolders& folders)
{
    FolderSwap swap(folders, package->metadataOnly);
    if (!holdsOtherPosition(folders.old, *package))
        swap.restoreOldFolder();

    const bool isResumed = package->micPosition->getInstallationStatus() == Status::MOVING && swap.hasReplacedFolder();
    if (!isResumed)
    {
        requireOwnFolders(*package, folders);
        if (package->micPosition->getInstallationStatus() != Status::MOVING)
            setStatusAndSave(*package, Status::MOVING);
        DiskWriter::finish(QvBackendFileManager::getLibraryFilePath());
        swap.fetchDownload(exitRequest);
        throwIfExiting();
        if (!isPlayable(*package, folders.incoming, package->metadataOnly ? folders.content : folders.incoming))
        {
            if (!isHeldBackAfterFailure(package))
                drop(package, Result::FAILED_IMPORTING);
            return false;
        }
    }

    // Only now, since whoever loads the instrument waits for it.
    const InstrumentChange change({package->instrumentId});
    if (swap.willReplaceFolder() && !change.isAllowed())
    {
        // Until the next cycle, whoever it was.
        package->isHeldBack = true;
        package->micPosition->downloadProblem.set(describeUse(*package));
        moveProcessingPackageToWaiting(package);
        return false;
    }

    try
    {
        if (swap.replaceFolder(exitRequest))
            return true;
    }
    catch (const std::exception&)
    {
        runGuarded(ERROR_TITLE, ERROR_TEXT, [&] { swap.undo(); });
        throw;
    }
    throw Exit();
}

void QvDownloaderMovingStage::requireOwnFolders(const QvContentPackage& package, const PackageFolders& folders) const
{
    for (const auto& folder : {folders.content, folders.old, folders.incoming})
        if (holdsOtherPosition(folder, package))
            throw std::runtime_error("Cannot replace " + folder + ": another mic position lies in it");
    if (package.metadataOnly && !fs::exists(folders.content))
        throw std::runtime_error("Cannot update the metadata in " + folders.content + ": the folder has gone");
}

void QvDownloaderMovingStage::finish(const Package& package, const PackageFolders& folders)
{
    if (!holdsOtherPosition(folders.old, *package))
        deleteLeftOver(folders.old);
    throwIfExiting();

    package->micPosition->contentDirectoryPath.set(folders.own);
    setStatusAndSave(*package, Status::MOVED);
    moveProcessingPackageToProcessed(package);

    if (package->instrument->hasCompletedMoving())
        deleteLeftOver(folders.instrumentDownloads);
}

void QvDownloaderMovingStage::deleteLeftOver(const std::string& folder) const
{
    // What can't be deleted is no reason to fail an installation that is complete.
    runGuarded(ERROR_TITLE, ERROR_TEXT, [&] { QvBackendFileManager::deleteFolderRecursive(folder, exitRequest); });
}

} // namespace Sampler
