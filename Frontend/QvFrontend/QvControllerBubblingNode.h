// The base class of controllers that send events to their parent, which is the controller that owns them.

#pragma once

#include <string>

namespace Sampler
{

class QvArticulationItemController;
class QvInstrumentItemController;
class QvLibraryCollectionController;
class QvLibrarySeriesController;
class QvPolyMapPresetItemController;

/// By default, each function passes its event on to the parent. A controller that handles an event overrides the
/// function. It may delete the controller that has sent the event.
class QvControllerBubblingNode
{
public:
    /// The parent is the controller that owns this one. It may be null.
    explicit QvControllerBubblingNode(QvControllerBubblingNode* parentNode) : parent(parentNode) {}

    virtual void onLibraryCollectionClicked(QvLibraryCollectionController* collection);
    virtual void onLibraryCollectionClicked(QvLibrarySeriesController* series,
                                            QvLibraryCollectionController* collection);

    virtual void onMixerUnwrapButtonClicked();
    virtual void onBubblingMicMergeComplete(const std::string& instrumentId, const std::string& micPositionId,
                                            const std::string& micPositionFilePath);

    // Events of the rows in the articulation map
    virtual void onRemoveArticulationClicked(QvArticulationItemController* row);
    virtual void onRemovePolyMapPresetClicked(QvPolyMapPresetItemController* row);
    virtual void onRemoveInstrumentClicked(QvInstrumentItemController* row);
    virtual void onDuplicateArticulationButtonClicked(QvArticulationItemController* row);
    virtual void onDuplicateTimestretchArticulationButtonClicked(QvArticulationItemController* row);
    virtual void onDuplicatePolyMapPresetButtonClicked(QvPolyMapPresetItemController* row);
    virtual void onDuplicateTimestretchPolyMapPresetButtonClicked(QvPolyMapPresetItemController* row);

    // Asks the download page whether anything is being downloaded. The page passes the answer to
    // onDownloadsInProgress().
    virtual void downloadInProgress();

    // Events that the controller of the whole player handles
    virtual void onSearch(const std::string& text);
    virtual void onBubblingBeforeInstrumentRemoved(QvInstrumentItemController* row);
    virtual void onDownloadsInProgress(bool inProgress);
    virtual void onLoadingStateChanged(bool isShopPageLoading);

protected:
    ~QvControllerBubblingNode() = default;

private:
    QvControllerBubblingNode* const parent;
};

} // namespace Sampler
