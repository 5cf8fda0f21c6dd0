#include "QvBackend/Library/Series/QvLibraryMicPositionModel.h"

namespace Sampler
{

QvLibraryMicPositionModel::QvLibraryMicPositionModel(juce::UndoManager& libraryUndoManager, ParentLink instrument)
    : QvLibraryNode(libraryUndoManager, std::move(instrument), 0)
{
}

void QvLibraryMicPositionModel::setInstallationStatus(Status newStatus)
{
    if (!status.store(newStatus))
        return;
    installationStatusChanged.notify();

    const std::lock_guard lock(statusMutex);
    onLibraryInstallationStatusChanged();
}

void QvLibraryMicPositionModel::setInstallationProgress(float percent)
{
    if (!progress.store(percent))
        return;

    const std::lock_guard lock(progressMutex);
    onLibraryInstallationProgressChanged();
}

void QvLibraryMicPositionModel::reset()
{
    resetAll(id, title, origin, sortIndex, filePath, onlineContentSize, installed, installedContentSize,
             installedInstrumentVersion);
    setInstallationStatus(Status::AVAILABLE);
    resetAll(metadataOnlyInstallation, downloadPausedByUser, firstDownloadFailureTime);
}

} // namespace Sampler
