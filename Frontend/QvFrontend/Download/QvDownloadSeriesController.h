// The download page uses this class to show the collections of a series that are being installed.

#pragma once

#include "QvBackend/Library/Series/QvLibrarySeriesModel.h"
#include "QvFrontend/Download/QvDownloadCollectionController.h"
#include "QvFrontend/Download/QvDownloadSeriesView.h"

namespace Sampler
{

class QvDownloadSeriesController
{
public:
    void bind(QvDownloadSeriesView& seriesView) { view = &seriesView; }

    /// Returns true if the page has to be laid out again.
    bool update(const std::shared_ptr<QvLibrarySeriesModel>& series)
    {
        return collectionRows.update(series->collections, *view, view->collectionViews);
    }

private:
    QvDownloadSeriesView* view = nullptr;
    DownloadRows<QvLibraryCollectionModel, QvDownloadCollectionController, QvDownloadCollectionView> collectionRows;
};

} // namespace Sampler
