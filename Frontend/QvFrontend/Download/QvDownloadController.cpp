/*
 * Runs the dialog for suggested downloads and the rows of current installations. The library holds
 * the state of both, so refreshes and notifications read it anew. onDownloadsPrepared() fills the
 * dialog with the first suggested collection. The user's reply reaches answer() through
 * startDownload() or cancelDownload(), goes on to accept() or reject(), and then the next
 * collection is shown. bind() has to be called before a refresh or a reply, because these use its
 * pointers without checking them.
 */
#include "QvFrontend/Download/QvDownloadController.h"

#include "Backend/Utilities/DriveAvailableEvent.h"
#include "Drives.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/OwnFolder.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Download/DownloadTexts.h"

namespace Sampler
{
namespace
{

constexpr auto errorTitle = "Download Error";

struct Suggestion
{
    std::string instrumentId, micPositionId;
    /// The disk volume on which the microphone position is already installed. An update will be installed there too.
    /// Empty if the user has to choose a volume.
    std::optional<std::string> volume;
};

std::vector<Suggestion> listSuggestions(const QvLibraryCollectionModel& collection)
{
    std::vector<Suggestion> suggestions;
    for (const auto& instrument : collection.getSuggestedInstallationInstruments())
        for (const auto& position : instrument->getSuggestedInstallationMicPositions())
            suggestions.push_back(
                {instrument->id.get(), position->id.get(), findVolumeOfOwnFolder(instrument->id.get(), *position)});
    return suggestions;
}

// A single position without a volume is enough to make the user choose one.
bool needsVolume(const std::vector<Suggestion>& suggestions)
{
    return std::ranges::any_of(suggestions, [](const Suggestion& each) { return !each.volume; });
}

/// Returns false if some of the instrument's files are on a drive that doesn't respond at once. A download can wait for
/// such a drive, but the user interface can't.
bool doAllDrivesRespond(const QvLibraryInstrumentModel& instrument)
{
    instrument.askDrivesAhead();
    return !instrument.micPositions.find([](const auto& position)
                                         { return !isDriveThereAtOnce(position.filePath.get()); });
}

// Every suggestion must have a volume, or value() throws an exception. Callers check this with
// needsVolume().
juce::String listOwnFolders(const std::vector<Suggestion>& suggestions)
{
    juce::StringArray folders;
    for (const auto& [instrumentId, micPositionId, volume] : suggestions)
        folders.add(QvBackendFileManager::getContentDirPath(volume.value(), instrumentId, micPositionId));
    return folders.joinIntoString(", ");
}

} // namespace

QvDownloadController::QvDownloadController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                           QvControllerBubblingNode* parentNode)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(parentNode)
{
}

QvDownloadController::~QvDownloadController()
{
    // The view may have been destroyed first, in which case the safe pointer is null. If it still
    // exists, its dialog must not keep a pointer to this listener.
    if (view != nullptr)
        view->suggestedDialog.setListener(nullptr);
}

void QvDownloadController::bind(QvDownloadView& downloadView, QvDownloader& sharedDownloader,
                                QvSamplerModel& samplerModel, QvLibraryModel& libraryModel, QvShopModel&)
{
    view = &downloadView;
    downloader = &sharedDownloader;
    sampler = &samplerModel;
    library = &libraryModel;

    view->suggestedDialog.setListener(this);
    view->onShown = weakCallback([this] { refresh(); });
    addModelHandler(downloader->downloadsPrepared, &QvDownloadController::onDownloadsPrepared);
    addModelHandler(getDriveAvailableEvent(), &QvDownloadController::onDriveReturned);
    removeRefreshListeners();
    addRefreshListener(view->onShown);
    // If the user has closed the previous editor without confirming or cancelling a suggested download, suggest it
    // again.
    onDownloadsPrepared();
    // This call alone wouldn't bring the dialog back, because refresh() prepares the dialog again
    // only if it is marked as shown and nothing is suggested any more.
    refresh();
}

void QvDownloadController::downloadInProgress()
{
    onDownloadsInProgress(library->isInstalling());
}

void QvDownloadController::refresh()
{
    // Comes before the check below, so that an installation is reported even while the page is
    // hidden.
    downloadInProgress();
    if (!view->isShowing())
        return;

    // Update the dialog if the suggested instruments have been imported in the meantime, or removed in another editor.
    if (view->suggestedDialogShown && !library->isSuggested())
        onDownloadsPrepared();
    // Rows that are still there are updated even if nothing is being installed any more, so that
    // the last ones can disappear. Without rows and installations, the series aren't walked
    // through at all.
    if ((library->isInstalling() || !view->seriesViews.empty()) &&
        seriesRows.update(library->series, view->seriesContent, view->seriesViews))
        view->resized();
}

void QvDownloadController::onDownloadsPrepared()
{
    // A notification that arrives during an answer would fill the dialog with a collection that is
    // only partly answered. answer() calls this method itself when it has finished.
    if (isAnswering)
        return;

    runAndReport(errorTitle, "Error when preparing downloads.",
                 [this]
                 {
                     const auto collections = library->getSuggestedInstallationCollections();
                     if (!collections.empty())
                         fillDialog(*collections.front());
                     // Set after the dialog is filled, so that an exception in fillDialog() leaves
                     // the flag as it was.
                     view->suggestedDialogShown = !collections.empty();
                     view->resized();
                 });
}

/// Called when a drive responds again. The picture of the collection may be on this drive, so this function loads it
/// again.
void QvDownloadController::onDriveReturned()
{
    // Replaces nothing but the picture. fillDialog() would also fill the volume box again, and so
    // discard the user's choice.
    auto& dialog = view->suggestedDialog.dialogView;
    if (const auto collections = library->getSuggestedInstallationCollections(); !collections.empty())
        dialog.collectionThumbnail = loadBigThumbnail(*collections.front());
    dialog.repaint();
}

void QvDownloadController::fillDialog(const QvLibraryCollectionModel& collection)
{
    std::vector<std::string> titles;
    for (const auto& instrument : collection.getSuggestedInstallationInstruments())
        titles.push_back(instrument->title.get());

    auto& dialog = view->suggestedDialog.dialogView;
    dialog.collectionTitle = collection.title.get();
    dialog.instrumentNames = describeInstruments(titles);
    // The shop's catalogue contains the text "null" if a collection has no subtitle.
    dialog.collectionSubtitle = collection.subtitle.equals("null") ? "" : collection.subtitle.get();
    dialog.studioAndCity = collection.studio.get() + " " + collection.city.get();
    dialog.collectionThumbnail = loadBigThumbnail(collection);

    const auto suggestions = listSuggestions(collection);
    fillVolumeBox();
    dialog.volumeBox.setVisible(needsVolume(suggestions));
    // The dialog offers either a choice of volumes or the list of existing folders. If just one
    // position lacks a volume, the list stays empty.
    dialog.installedDirectories = needsVolume(suggestions) ? "" : listOwnFolders(suggestions);
    dialog.repaint();
}

void QvDownloadController::fillVolumeBox()
{
    auto& box = view->suggestedDialog.dialogView.volumeBox;
    box.clear(juce::dontSendNotification);
    // Kept until the user answers, because the answer contains an index into this list.
    listedVolumes = QvBackendFileManager::getContentDeliveryVolumes();
    // The ids are 1, 2, 3 and so on, because a JUCE combo box reserves 0 for "nothing selected".
    for (const auto& volume : listedVolumes)
        box.addItem(describeVolume(*volume), box.getNumItems() + 1);
    box.setSelectedItemIndex(0, juce::dontSendNotification);
}

void QvDownloadController::startDownload(int volumeIndex)
{
    answer("Error when starting download.", [&](const auto& collection) { accept(collection, volumeIndex); });
}

void QvDownloadController::cancelDownload()
{
    answer("Error when cancelling downloads.", [this](const auto& collection) { reject(collection); });
}

void QvDownloadController::answer(const char* errorText,
                                  const std::function<void(const QvLibraryCollectionModel&)>& action)
{
    // The suggestions may be gone by now, for example because they were answered in another
    // editor. Then no action is run, and the call at the end closes the dialog.
    if (const auto collections = library->getSuggestedInstallationCollections(); !collections.empty())
    {
        // Restores the flag at the end of this block, before onDownloadsPrepared() is called
        // below. That call would otherwise return at once.
        const juce::ScopedValueSetter answering(isAnswering, true);
        view->suggestedDialogShown = false;
        runAndReport(errorTitle, errorText, [&] { action(*collections.front()); });
    }
    onDownloadsPrepared();
}

void QvDownloadController::accept(const QvLibraryCollectionModel& collection, int volumeIndex)
{
    // Collected before anything is accepted, so that the last loop doesn't depend on a list that
    // accepting a download can change.
    const auto suggestions = listSuggestions(collection);
    const auto volume = findVolume(volumeIndex);
    // Nothing is accepted here, so the collection remains suggested, and answer() shows the dialog
    // for it again.
    if (!volume && needsVolume(suggestions))
        return;

    // If files are missing, the whole collection is rejected before the first download is
    // accepted. Instruments on slow drives skip this check, because it would block the user
    // interface.
    for (const auto& instrument : collection.getSuggestedInstallationInstruments())
        if (doAllDrivesRespond(*instrument) && !sampler->checkForMissingFiles(instrument.get()))
            return reject(collection);

    // The volume can be empty here only if each position already has one of its own.
    for (const auto& each : suggestions)
        downloader->acceptSuggestedDownload(each.instrumentId, each.micPositionId, volume.value_or(""));
}

void QvDownloadController::reject(const QvLibraryCollectionModel& collection)
{
    for (const auto& each : listSuggestions(collection))
        downloader->cancelSuggestedDownload(each.instrumentId, each.micPositionId);
}

std::optional<std::string> QvDownloadController::findVolume(int volumeIndex) const
{
    // A JUCE combo box without a selection has the index -1, which is turned away here.
    if (volumeIndex < 0 || volumeIndex >= std::ssize(listedVolumes))
        return std::nullopt;

    // Looks the folder up in a fresh list, because the disk may have been removed since the dialog
    // was filled. The index can't be used for this, because the order may have changed too.
    for (const auto& volume : QvBackendFileManager::getContentDeliveryVolumes())
        if (volume->contentFolder == listedVolumes[static_cast<std::size_t>(volumeIndex)]->contentFolder)
            return volume->contentFolder;
    return std::nullopt;
}

} // namespace Sampler
