/*
 * Reloads the picture if its source has changed or its drive was slow to respond, then passes it
 * on to the view and updates the instrument rows.
 */
#include "QvFrontend/Download/QvDownloadCollectionController.h"

#include "Backend/Images/Pictures.h"
#include "Drives.h"
#include "QvBackend/Library/Series/QvLibraryCollectionModel.h"

namespace Sampler
{

bool QvDownloadCollectionController::update(const std::shared_ptr<QvLibraryCollectionModel>& collection)
{
    const std::pair source(collection->bigThumbnailFilename.get(), collection->thumbnailImageSignature.get());
    if (std::exchange(thumbnailSource, source) != source || isThumbnailPending)
    {
        // Checked before loading. In the opposite order, a drive that responds in between could
        // leave the picture missing for good.
        isThumbnailPending = !isDriveThereAtOnce(source.first);
        thumbnail = loadBigThumbnail(*collection);
    }

    view->show(collection->title.get(), thumbnail);
    return instrumentRows.update(collection->instruments, *view, view->instrumentViews);
}

juce::Image loadBigThumbnail(const QvLibraryCollectionModel& collection)
{
    return loadPicture(collection.bigThumbnailFilename.get());
}

} // namespace Sampler
