// Takes a collection out of the library, and its content from the disk, behind a progress window.

#pragma once

#include "QvBackend/Library/Series/QvLibrarySeriesModel.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

#include <future>

namespace Sampler
{

class QvLibraryModel;

inline constexpr auto deletionErrorTitle = "Unable to delete";

using UndeletedPositions = std::map<QvLibrarySeriesModel::MicPosition, std::string>;

/// Whoever still holds one of its instruments finds nothing installed there, but for what couldn't be deleted.
void takeOutOfLibrary(QvLibrarySeriesModel& series, const QvLibrarySeriesModel::Collection& collection,
                      const UndeletedPositions& undeleted = {});

/// A thread of its own deletes the files. Then the message thread takes out of the library what has gone, and reports
/// what hasn't. "Cancel" and the destructor bring that end behind the file that is being deleted.
class CollectionDeletion : private juce::Timer
{
public:
    /// The library outlives the deletion.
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
    /// The one that is being deleted, and how many have been begun.
    std::string file;
    int startedCount = 0;

    std::stop_source cancelling;
    std::future<UndeletedPositions> deletion;
    Progress progress;
};

} // namespace Sampler
