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

/// It reads the library at every tick instead of listening: progress is never notified, and the downloader's other
/// notifications may be dropped. While nothing is being installed that is one look at the root.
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

    /// These two answer for all suggested positions of the first suggested collection.
    void startDownload(int volumeIndex) override;
    void cancelDownload() override;
    /// Content goes to whole volumes only.
    void addNewDirectory(const juce::File&) override {}

    /// Tells the top controller whether any is.
    void downloadInProgress() override;

private:
    void refresh();
    void onDownloadsPrepared();
    void onDriveReturned();
    void fillDialog(const QvLibraryCollectionModel& collection);
    void fillVolumeBox();

    /// Runs the answer, and only then shows what is still suggested.
    void answer(const char* errorText, const std::function<void(const QvLibraryCollectionModel&)>& action);
    void accept(const QvLibraryCollectionModel& collection, int volumeIndex);
    void reject(const QvLibraryCollectionModel& collection);
    /// None unless the volume is still there.
    std::optional<std::string> findVolume(int volumeIndex) const;

    juce::Component::SafePointer<QvDownloadView> view;
    QvDownloader* downloader = nullptr;
    QvSamplerModel* sampler = nullptr;
    QvLibraryModel* library = nullptr;

    /// As the volume box lists them.
    QvContentDeliveryVolumes listedVolumes;
    bool isAnswering = false;
    DownloadRows<QvLibrarySeriesModel, QvDownloadSeriesController, QvDownloadSeriesView> seriesRows;
};

} // namespace Sampler
