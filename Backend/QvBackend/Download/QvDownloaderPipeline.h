// The stages of the downloader, and the way of a package through them:
//
//     Suggested -> Downloading -> Unpacking -> Moving -> Importing
//                    ^     v
//                    Stopped

#pragma once

#include "QvBackend/Download/DownloadingStage/QvDownloaderDownloadingStage.h"
#include "QvBackend/Download/ImportingStage/QvDownloaderImportingStage.h"
#include "QvBackend/Download/MovingStage/QvDownloaderMovingStage.h"
#include "QvBackend/Download/StoppedStage/QvDownloaderStoppedStage.h"
#include "QvBackend/Download/SuggestedStage/QvDownloaderSuggestedStage.h"
#include "QvBackend/Download/UnpackingStage/QvDownloaderUnpackingStage.h"

namespace Sampler
{

/// It has no thread: the downloader runs its cycles.
class QvDownloaderPipeline
{
public:
    QvDownloaderPipeline(const QvDownloaderStage::Context& context, QvShopModel& shop);

    /// Gives every position that is being installed a package, in the stage that its status names.
    void loadStateFromTheLibrary();

    /// Every stage works once and hands on what it has done. What a stage throws ends the cycle.
    void runCycle();

    QvDownloaderSuggestedStage suggestedStage;
    QvDownloaderDownloadingStage downloadingStage;
    QvDownloaderStoppedStage stoppedStage;
    QvDownloaderUnpackingStage unpackingStage;
    QvDownloaderMovingStage movingStage;
    QvDownloaderImportingStage importingStage;

private:
    /// Null for a position that isn't on its way.
    QvDownloaderStage* findStageFor(QvLibraryInstallationStatus status);
    void forward(const QvDownloaderStage::Package& package);

    QvLibraryModel& library;
};

} // namespace Sampler
