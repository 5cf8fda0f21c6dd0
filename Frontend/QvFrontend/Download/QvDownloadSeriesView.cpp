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
    // Leave a margin above the first collection. getRequiredHeight() doesn't include this margin, so the end of the
    // last collection is cut off. This isn't visible, because nothing is drawn there.
    int y = 20;
    for (const auto& row : collectionViews)
    {
        row->setBounds(78, y, getWidth() - 231, row->getRequiredHeight());
        row->resized();
        y = row->getBottom();
    }
}

} // namespace Sampler
