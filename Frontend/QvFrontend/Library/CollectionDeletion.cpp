/*
 * Deletes the files of a collection on a worker thread and then brings the library into line with
 * what is left on disk. The constructor starts the worker and a timer. The worker tests that the
 * library can be saved before it deletes anything, and records its progress under a mutex for the
 * timer to display. When the future is ready, or the object is destroyed, finish() collects the
 * result, removes the entries, reports the failures and saves the library.
 */
#include "QvFrontend/Library/CollectionDeletion.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Model/AsyncTriggering.h"
#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/DiskWriter.h"
#include "Frontend/RunAndReport.h"
#include "Futures.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"

namespace Sampler
{
namespace
{

constexpr int progressTickMs = 50;

int countPositions(const QvLibraryCollectionModel& collection)
{
    std::size_t count = 0;
    for (const auto& instrument : collection.instruments.snapshot())
        count += instrument->micPositions.size();
    return static_cast<int>(count);
}

/// Saves the library to test whether this is possible, and throws an exception if it isn't. Call this before you delete
/// files. If the library couldn't be saved after the deletion, its file would still list the deleted files.
void requireLibraryCanBeSaved(QvLibraryModel& library)
{
    library.saveToFile();
    // Wait for the write to end before asking whether it failed.
    DiskWriter::finish(QvBackendFileManager::getLibraryFilePath());
    if (QvBackendFileManager::getInstance().hasFailedToSaveLibrary())
        throw QvFileError(deletionErrorTitle, "The library can't be saved.");
}

void reportUndeleted(const UndeletedPositions& undeleted)
{
    std::vector<std::string> lines;
    for (const auto& [micPosition, reason] : undeleted)
        lines.push_back(micPosition->filePath.get() + ": " + reason);
    if (!lines.empty())
        report(ConsoleMessageSeverity::ERROR, deletionErrorTitle, "Some files of the collection could not be deleted.",
               StringUtils::join(lines, "\n"));
}

} // namespace

void removeCollectionFromLibrary(QvLibrarySeriesModel& series, const QvLibrarySeriesModel::Collection& collection,
                                 const UndeletedPositions& undeleted)
{
    // The loops run over snapshots because the lists shrink meanwhile. If one of three microphone
    // positions is in `undeleted`, the other two are removed, and the instrument and its
    // collection stay.
    for (const auto& instrument : collection->instruments.snapshot())
    {
        for (const auto& micPosition : instrument->micPositions.snapshot())
            if (!undeleted.contains(micPosition))
                instrument->removeMicPosition(micPosition);
        if (instrument->micPositions.empty())
            collection->removeInstrument(instrument);
    }
    if (collection->instruments.empty())
        series.removeCollection(collection);
}

CollectionDeletion::CollectionDeletion(QvLibraryModel& libraryModel, std::shared_ptr<QvLibrarySeriesModel> ofSeries,
                                       QvLibrarySeriesModel::Collection chosen, juce::Component* centreAround)
    : library(libraryModel),
      series(std::move(ofSeries)),
      collection(std::move(chosen)),
      progress(Sampler::showProgress(
          "Processing...", {}, [this] { cancelling.request_stop(); }, centreAround))
{
    const auto noteFile = [this](const std::string& next)
    {
        // This runs on the worker thread, while showProgress() reads the same two members on the
        // timer's thread.
        const std::lock_guard lock(mutex);
        file = next;
        ++startedCount;
    };
    const auto run = [this, noteFile]
    {
        // The library belongs to all instances in the process, and the host may destroy one of them meanwhile. So don't
        // call their listeners on this thread.
        const ScopedAsyncTriggering asyncTriggering;
        // An exception from here is stored in the future and thrown again by deletion.get() in
        // finish(). No file has been deleted by then.
        requireLibraryCanBeSaved(library);
        return series->deleteCollectionFromDisk(collection, cancelling.get_token(), noteFile);
    };
    deletion = std::async(std::launch::async, run);
    startTimer(progressTickMs);
}

CollectionDeletion::~CollectionDeletion()
{
    // The worker uses members of this object, so the destructor has to wait for it. The stop
    // request keeps this wait short.
    cancelling.request_stop();
    finish();
}

void CollectionDeletion::timerCallback()
{
    if (threading::isReady(deletion))
        finish();
    else
        showProgress();
}

void CollectionDeletion::showProgress()
{
    const std::lock_guard lock(mutex);
    progress.setText(juce::File(file).getFileName());
    // The file that was started last isn't done yet, so it doesn't count. At the third of 8 files,
    // the progress is (3 - 1) / 8 = 0.25. Before the first file, max() prevents a negative value.
    progress.setProgress(std::max(startedCount - 1.0, 0.0) / countPositions(*collection));
}

void CollectionDeletion::finish()
{
    // get() makes the future invalid. So if the timer has already finished the deletion, the call
    // from the destructor does nothing.
    if (!deletion.valid())
        return;
    stopTimer();
    progress.close();
    runAndReport(deletionErrorTitle, "The collection \"" + collection->title.get() + "\" is still in the library.",
                 [this]
                 {
                     // Blocks until the worker has ended. If it threw an exception, the steps
                     // below are skipped and the library keeps its entries.
                     const auto undeleted = deletion.get();
                     removeCollectionFromLibrary(*series, collection, undeleted);
                     reportUndeleted(undeleted);
                     library.saveToFileAndIndex();
                 });
}

} // namespace Sampler
