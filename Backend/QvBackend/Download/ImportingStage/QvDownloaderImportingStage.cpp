/*
 * Adds downloaded packages to the library in two steps. process() loads the metadata of the
 * waiting packages and queues each result together with its package. importPending() then takes
 * the whole queue and imports it. A mutex guards the queue that both steps share.
 */
#include "QvBackend/Download/ImportingStage/QvDownloaderImportingStage.h"

#include "Backend/Exceptions/ExceptionUtils.h"
#include "QvBackend/Download/PackageMetadata.h"
#include "QvBackend/Library/QvLibraryModel.h"

namespace Sampler
{

void QvDownloaderImportingStage::process()
{
    reviewWaitingPackages();
    while (const auto package = takeNextPackage())
        runStep(package, [&] { load(package); });
}

void QvDownloaderImportingStage::load(const Package& package)
{
    setStatusAndSave(*package, Status::IMPORTING);
    const auto folder = package->micPosition->contentDirectoryPath.get();
    try
    {
        // The work gets copies of the folder and the identity, not the package itself. If it
        // throws, nothing has been queued yet.
        auto file = workAt({folder}, [folder, identity = package->identify()](const auto&)
                           { return loadPackageMetadata(identity, folder); });
        const std::lock_guard lock(importsMutex);
        imports.push_back({package, std::move(file)});
        importTask.request();
    }
    catch (const std::exception& error)
    {
        // A package that is held back is neither reported nor dropped here.
        if (isHeldBackAfterFailure(package))
            return;
        reportFailedImport(ExceptionUtils::getWhat(error));
        drop(package, Result::FAILED_IMPORTING);
    }
}

void QvDownloaderImportingStage::importPending()
{
    // Empties the queue under the lock but imports without it, so load() can queue more packages
    // meanwhile.
    std::unique_lock lock(importsMutex);
    const auto pending = std::exchange(imports, {});
    lock.unlock();

    for (const auto& each : pending)
        import(each);
    library.saveToFileAndIndex();
}

void QvDownloaderImportingStage::import(const Import& pending)
{
    const auto& [package, file] = pending;
    // Comes before the check below, so that abandoned packages leave the processing list too.
    discardProcessingPackage(package);
    // If the user has removed the microphone position from the library, don't import its file, because that would add
    // the position again.
    if (isAbandoned(*package))
        return;

    try
    {
        package->micPosition->setInstallationProgress(100);
        library.importMicPositionFile(*file, false);
        package->micPosition->installationResult.set(Result::DONE);
    }
    catch (const std::exception& error)
    {
        reportFailedImport(ExceptionUtils::getWhat(error));
        drop(package, Result::FAILED_IMPORTING);
    }
}

} // namespace Sampler
