// The stages of the downloader. Packages move through them in this order:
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

/// Doesn't start a thread. `QvDownloader` calls runCycle() regularly.
class QvDownloaderPipeline
{
public:
    QvDownloaderPipeline(const QvDownloaderStage::Context& context, QvShopModel& shop);

    /// Continues the installations that were interrupted when the player was closed. Creates a package for each one,
    /// and adds it to the stage that fits the status of its microphone position.
    void loadStateFromTheLibrary();

    /// Runs each stage once, and passes its finished packages on to the next stage. If a stage throws an exception, the
    /// caller gets it, and the remaining stages don't run.
    void runCycle();

    QvDownloaderSuggestedStage suggestedStage;
    QvDownloaderDownloadingStage downloadingStage;
    QvDownloaderStoppedStage stoppedStage;
    QvDownloaderUnpackingStage unpackingStage;
    QvDownloaderMovingStage movingStage;
    QvDownloaderImportingStage importingStage;

private:
    /// Returns the stage that processes packages with this status, or null if there is none.
    QvDownloaderStage* findStageFor(QvLibraryInstallationStatus status);
    void forward(const QvDownloaderStage::Package& package);

    QvLibraryModel& library;
};

} // namespace Sampler
