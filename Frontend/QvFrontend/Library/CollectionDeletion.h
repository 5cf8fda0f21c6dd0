// Deletes the files of a collection, and removes it from the library. Meanwhile, a window shows the progress.

#pragma once

#include "QvBackend/Library/Series/QvLibrarySeriesModel.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

#include <future>

namespace Sampler
{

class QvLibraryModel;

inline constexpr auto deletionErrorTitle = "Unable to delete";

using UndeletedPositions = std::map<QvLibrarySeriesModel::MicPosition, std::string>;

/// Removes the microphone positions of the collection from the library, except for those in `undeleted`. Also removes
/// instruments and the collection if nothing is left in them.
void removeCollectionFromLibrary(QvLibrarySeriesModel& series, const QvLibrarySeriesModel::Collection& collection,
                                 const UndeletedPositions& undeleted = {});

/// Deletes the files on a separate thread. Afterwards, removes the deleted content from the library on the message
/// thread, and reports what couldn't be deleted. If the user clicks "Cancel" or this object is destroyed, the deletion
/// ends after the current file.
class CollectionDeletion : private juce::Timer
{
public:
    /// The library must outlive this object.
    CollectionDeletion(QvLibraryModel& libraryModel, std::shared_ptr<QvLibrarySeriesModel> ofSeries,
                       QvLibrarySeriesModel::Collection chosen, juce::Component* centreAround);
    ~CollectionDeletion() override;

private:
    void timerCallback() override;
    void showProgress();
    void finish();

    QvLibraryModel& library;
    const std::shared_ptr<QvLibrarySeriesModel> series;
    const QvLibrarySeriesModel::Collection collection;

    std::mutex mutex;
    /// The file that is being deleted, and the number of files whose deletion has begun. Protected by `mutex`.
    std::string file;
    int startedCount = 0;

    std::stop_source cancelling;
    std::future<UndeletedPositions> deletion;
    Progress progress;
};

} // namespace Sampler
