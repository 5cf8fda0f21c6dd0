// Connects the download page to the downloader and the library.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvBackend/Files/QvContentDeliveryVolume.h"
#include "QvFrontend/Download/QvDownloadSeriesController.h"
#include "QvFrontend/Download/QvDownloadView.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvDownloader;
class QvLibraryModel;
class QvSamplerModel;
class QvShopModel;

/// Reads the state of the library at every refresh of the window, because the library doesn't notify listeners about
/// the progress of downloads, and some other notifications can get lost. If nothing is being installed, a refresh takes
/// almost no time.
class QvDownloadController : public Controller,
                             public Undoable,
                             public QvSuggestedDownloadDialogWindow::Listener,
                             public QvControllerBubblingNode
{
public:
    QvDownloadController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                         QvControllerBubblingNode* parentNode);
    ~QvDownloadController() override;

    void bind(QvDownloadView& downloadView, QvDownloader& sharedDownloader, QvSamplerModel& samplerModel,
              QvLibraryModel& libraryModel, QvShopModel& shopModel);

    /// Called when the user clicks a button in the dialog for suggested downloads. The answer applies to all suggested
    /// downloads of the collection that the dialog shows.
    void startDownload(int volumeIndex) override;
    void cancelDownload() override;
    /// Does nothing, because users can choose a disk volume for their content, but not a folder.
    void addNewDirectory(const juce::File&) override {}

    /// Tells the player's main controller whether something is being installed.
    void downloadInProgress() override;

private:
    void refresh();
    void onDownloadsPrepared();
    void onDriveReturned();
    void fillDialog(const QvLibraryCollectionModel& collection);
    void fillVolumeBox();

    /// Calls `action` with the collection that the dialog shows. Then shows the dialog for the next collection, if
    /// there is one.
    void answer(const char* errorText, const std::function<void(const QvLibraryCollectionModel&)>& action);
    void accept(const QvLibraryCollectionModel& collection, int volumeIndex);
    void reject(const QvLibraryCollectionModel& collection);
    /// Returns the content folder on a disk volume in `listedVolumes`. Returns nothing if this volume isn't available
    /// any more.
    std::optional<std::string> findVolume(int volumeIndex) const;

    juce::Component::SafePointer<QvDownloadView> view;
    QvDownloader* downloader = nullptr;
    QvSamplerModel* sampler = nullptr;
    QvLibraryModel* library = nullptr;

    /// The disk volumes from which the user can choose, in the same order as in the dialog.
    QvContentDeliveryVolumes listedVolumes;
    bool isAnswering = false;
    DownloadRows<QvLibrarySeriesModel, QvDownloadSeriesController, QvDownloadSeriesView> seriesRows;
};

} // namespace Sampler
