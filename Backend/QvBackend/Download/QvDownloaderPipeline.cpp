#include "QvBackend/Download/QvDownloaderPipeline.h"

#include "QvBackend/Library/QvLibraryModel.h"

namespace Sampler
{

QvDownloaderPipeline::QvDownloaderPipeline(const QvDownloaderStage::Context& context, QvShopModel& shop)
    : suggestedStage(context),
      downloadingStage(context, shop),
      stoppedStage(context),
      unpackingStage(context),
      movingStage(context),
      importingStage(context),
      library(context.library)
{
}

void QvDownloaderPipeline::loadStateFromTheLibrary()
{
    for (const auto& instrument : library.getAllInstallingInstruments())
        for (const auto& position : instrument->micPositions.snapshot())
            forward(std::make_shared<QvContentPackage>(instrument, position));
}

void QvDownloaderPipeline::runCycle()
{
    suggestedStage.deleteLeftoverDownloads();
    for (auto* stage : std::initializer_list<QvDownloaderStage*>{&suggestedStage, &downloadingStage, &stoppedStage,
                                                                 &unpackingStage, &movingStage, &importingStage})
    {
        stage->process();
        while (const auto package = stage->removeProcessedPackage())
            forward(package);
    }
}

void QvDownloaderPipeline::forward(const QvDownloaderStage::Package& package)
{
    if (auto* stage = findStageFor(package->micPosition->getInstallationStatus()))
        stage->addWaitingPackage(package);
}

QvDownloaderStage* QvDownloaderPipeline::findStageFor(QvLibraryInstallationStatus status)
{
    using enum QvLibraryInstallationStatus;
    switch (status)
    {
    case ACCEPTED:
    case DOWNLOADING:
    case RESTARTED: return &downloadingStage;
    case INTERRUPTED:
    case STOPPED: return &stoppedStage;
    case DOWNLOADED:
    case UNPACKING: return &unpackingStage;
    case UNPACKED:
    case MOVING: return &movingStage;
    case MOVED:
    case IMPORTING: return &importingStage;
    // Microphone positions with these statuses aren't being installed, so they don't belong to any of the stages above.
    // The suggested stage gets its packages directly from suggestPackage().
    case SUGGESTED:
    case AVAILABLE:
    case IMPORTED: break;
    }
    return nullptr;
}

} // namespace Sampler
