// Keeps a collection's row, and those of its instruments, up to date.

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
    /// True when the page has to be laid out again.
    bool update(const std::shared_ptr<QvLibraryCollectionModel>& collection);

private:
    QvDownloadCollectionView* view = nullptr;
    /// The name of the picture's file and its signature: what it was loaded for.
    std::pair<std::string, std::string> thumbnailSource;
    juce::Image thumbnail;
    /// Its drive doesn't answer yet.
    bool isThumbnailLate = false;
    DownloadRows<QvLibraryInstrumentModel, QvDownloadInstrumentController, QvDownloadInstrumentView> instrumentRows;
};

/// Not valid when the file is missing.
juce::Image loadBigThumbnail(const QvLibraryCollectionModel& collection);

} // namespace Sampler
