// How a controller asks the controllers that own it for what it cannot do itself.

#pragma once

#include <string>

namespace Sampler
{

class QvArticulationItemController;
class QvInstrumentItemController;
class QvLibraryCollectionController;
class QvLibrarySeriesController;
class QvPolyMapPresetItemController;

/// Each event goes to the parent unless it is overridden, and is dropped where there is none. The one who handles an
/// event may delete the one who raised it.
class QvControllerBubblingNode
{
public:
    /// The parent owns this node, or is null.
    explicit QvControllerBubblingNode(QvControllerBubblingNode* parentNode) : parent(parentNode) {}

    // The library page.
    virtual void onLibraryCollectionClicked(QvLibraryCollectionController* collection);
    virtual void onLibraryCollectionClicked(QvLibrarySeriesController* series,
                                            QvLibraryCollectionController* collection);

    // The mixer.
    virtual void onMixerUnwrapButtonClicked();
    virtual void onBubblingMicMergeComplete(const std::string& instrumentId, const std::string& micPositionId,
                                            const std::string& micPositionFilePath);

    // The rows of the articulation map.
    virtual void onRemoveArticulationClicked(QvArticulationItemController* row);
    virtual void onRemovePolyMapPresetClicked(QvPolyMapPresetItemController* row);
    virtual void onRemoveInstrumentClicked(QvInstrumentItemController* row);
    virtual void onDuplicateArticulationButtonClicked(QvArticulationItemController* row);
    virtual void onDuplicateTimestretchArticulationButtonClicked(QvArticulationItemController* row);
    virtual void onDuplicatePolyMapPresetButtonClicked(QvPolyMapPresetItemController* row);
    virtual void onDuplicateTimestretchPolyMapPresetButtonClicked(QvPolyMapPresetItemController* row);

    // A row of the download page has changed its status.
    virtual void downloadInProgress();

    // These reach the top controller.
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
