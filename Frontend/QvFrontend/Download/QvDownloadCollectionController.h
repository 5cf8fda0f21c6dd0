// Updates a collection on the download page, and the rows of its instruments.

#pragma once

#include "QvFrontend/Download/DownloadRows.h"
#include "QvFrontend/Download/Instrument/QvDownloadInstrumentController.h"
#include "QvFrontend/Download/QvDownloadCollectionView.h"

namespace Sampler
{

class QvLibraryCollectionModel;

class QvDownloadCollectionController
{
public:
    void bind(QvDownloadCollectionView& collectionView) { view = &collectionView; }
    /// Returns true if the page has to be laid out again.
    bool update(const std::shared_ptr<QvLibraryCollectionModel>& collection);

private:
    QvDownloadCollectionView* view = nullptr;
    /// The file name and the signature of the picture that was loaded last. If one of them changes, the picture is
    /// loaded again.
    std::pair<std::string, std::string> thumbnailSource;
    juce::Image thumbnail;
    /// True if the drive with the picture hasn't responded yet. In this case, the next update tries to load the picture
    /// again.
    bool isThumbnailPending = false;
    DownloadRows<QvLibraryInstrumentModel, QvDownloadInstrumentController, QvDownloadInstrumentView> instrumentRows;
};

/// Returns an invalid image if the file is missing.
juce::Image loadBigThumbnail(const QvLibraryCollectionModel& collection);

} // namespace Sampler
