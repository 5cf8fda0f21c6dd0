/*
 * Holds packages between the suggestion and the user's answer. suggestPackage() clears what an
 * earlier attempt has left in the position and adds a new package to the waiting list.
 * acceptPackage() takes it out, chooses its folder and puts it back as ACCEPTED, and process()
 * later passes it on. Answered and unanswered packages share this list, so only the status of the
 * position tells them apart.
 */
#include "QvBackend/Download/SuggestedStage/QvDownloaderSuggestedStage.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/OwnFolder.h"
#include "QvBackend/Library/QvLibraryModel.h"

namespace Sampler
{

void QvDownloaderSuggestedStage::process()
{
    // Abandoned packages leave the list too, but the loop below doesn't pass them on.
    const auto isAnswered = [this](const QvContentPackage& package)
    { return !package.micPosition->isSuggested() || isAbandoned(package); };

    for (const auto& package : removeWaitingPackages(isAnswered))
        if (!isAbandoned(*package))
            moveProcessingPackageToProcessed(package);
}

void QvDownloaderSuggestedStage::suggestPackage(const std::string& instrumentId, const std::string& micPositionId,
                                                bool metadataOnly)
{
    const auto instrument = library.tryGetInstrumentWithId(instrumentId);
    const auto position = instrument->tryGetMicPositionWithId(micPositionId);
    if (position->isInstalling())
        return;

    // Without installed samples there is nothing to keep, so a request for metadata only becomes a
    // full download.
    const bool hasSamplesToKeep = position->installed.get() && findVolumeOfOwnFolder(instrumentId, *position);
    position->metadataOnlyInstallation.set(metadataOnly && hasSamplesToKeep);
    position->downloadCancelRequested = false;
    resetAll(position->downloadPausedByUser, position->firstDownloadFailureTime, position->installationResult,
             position->downloadProblem);
    position->setInstallationStatus(Status::SUGGESTED);
    position->setInstallationProgress(0);
    addWaitingPackage(std::make_shared<QvContentPackage>(instrument, position));
}

void QvDownloaderSuggestedStage::acceptPackage(const std::string& instrumentId, const std::string& micPositionId,
                                               const std::string& volumeBasePath)
{
    const auto package = removeSuggestion(instrumentId, micPositionId);
    if (!package)
        return;

    auto& position = *package->micPosition;
    // An installed position stays on its volume. If it is on volume A and the user accepts with
    // volume B, the download still goes to A.
    const auto installedOn = findVolumeOfOwnFolder(instrumentId, position);
    const auto base = installedOn.value_or(volumeBasePath);
    try
    {
        position.downloadDirectoryPath.set(QvBackendFileManager::getDownloadDirPath(base, instrumentId, micPositionId));
        // Create the base folder only here. If it is missing later, that means that its disk is missing.
        if (!installedOn)
            QvBackendFileManager::createDirectoryIfNotExists(base);
    }
    catch (const std::exception&)
    {
        fail(package, Result::FAILED_DOWNLOADING, "Cannot create the download folder for " + package->describe());
    }

    // Change the status before the package returns to the list. While it is SUGGESTED, process()
    // leaves it there and removeSuggestion() could find it again.
    position.setInstallationStatus(Status::ACCEPTED);
    addWaitingPackage(package);
    library.saveToFile();
}

void QvDownloaderSuggestedStage::cancelPackage(const std::string& instrumentId, const std::string& micPositionId)
{
    if (const auto package = removeSuggestion(instrumentId, micPositionId))
        drop(package, Result::REJECTED);
}

QvDownloaderStage::Package QvDownloaderSuggestedStage::removeSuggestion(const std::string& instrumentId,
                                                                        const std::string& micPositionId)
{
    const auto position = library.tryGetMicPositionWithKey(instrumentId, micPositionId);
    // The status check protects accepted packages, which may still be in the list, from a second
    // answer. If the position isn't in the library, no package matches, and isSuggested() isn't
    // called on null.
    const auto removed = removeWaitingPackages([&](const QvContentPackage& package)
                                               { return package.micPosition == position && position->isSuggested(); });
    return removed.empty() ? nullptr : removed.back();
}

} // namespace Sampler
