#include "QvFrontend/Download/QvDownloadSeriesView.h"

namespace Sampler
{

int QvDownloadSeriesView::getRequiredHeight() const
{
    int height = 0;
    for (const auto& row : collectionViews)
        height += row->getRequiredHeight();
    return height;
}

void QvDownloadSeriesView::resized()
{
    // The last collection reaches beyond the bottom by as much, where it is empty.
    int y = 20;
    for (const auto& row : collectionViews)
    {
        row->setBounds(78, y, getWidth() - 231, row->getRequiredHeight());
        row->resized();
        y = row->getBottom();
    }
}

} // namespace Sampler
