#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

void QvControllerBubblingNode::onLibraryCollectionClicked(QvLibraryCollectionController* collection)
{
    if (parent != nullptr)
        parent->onLibraryCollectionClicked(collection);
}

void QvControllerBubblingNode::onLibraryCollectionClicked(QvLibrarySeriesController* series,
                                                          QvLibraryCollectionController* collection)
{
    if (parent != nullptr)
        parent->onLibraryCollectionClicked(series, collection);
}

void QvControllerBubblingNode::onMixerUnwrapButtonClicked()
{
    if (parent != nullptr)
        parent->onMixerUnwrapButtonClicked();
}

void QvControllerBubblingNode::onBubblingMicMergeComplete(const std::string& instrumentId,
                                                          const std::string& micPositionId,
                                                          const std::string& micPositionFilePath)
{
    if (parent != nullptr)
        parent->onBubblingMicMergeComplete(instrumentId, micPositionId, micPositionFilePath);
}

void QvControllerBubblingNode::onRemoveArticulationClicked(QvArticulationItemController* row)
{
    if (parent != nullptr)
        parent->onRemoveArticulationClicked(row);
}

void QvControllerBubblingNode::onRemovePolyMapPresetClicked(QvPolyMapPresetItemController* row)
{
    if (parent != nullptr)
        parent->onRemovePolyMapPresetClicked(row);
}

void QvControllerBubblingNode::onRemoveInstrumentClicked(QvInstrumentItemController* row)
{
    if (parent != nullptr)
        parent->onRemoveInstrumentClicked(row);
}

void QvControllerBubblingNode::onDuplicateArticulationButtonClicked(QvArticulationItemController* row)
{
    if (parent != nullptr)
        parent->onDuplicateArticulationButtonClicked(row);
}

void QvControllerBubblingNode::onDuplicateTimestretchArticulationButtonClicked(QvArticulationItemController* row)
{
    if (parent != nullptr)
        parent->onDuplicateTimestretchArticulationButtonClicked(row);
}

void QvControllerBubblingNode::onDuplicatePolyMapPresetButtonClicked(QvPolyMapPresetItemController* row)
{
    if (parent != nullptr)
        parent->onDuplicatePolyMapPresetButtonClicked(row);
}

void QvControllerBubblingNode::onDuplicateTimestretchPolyMapPresetButtonClicked(QvPolyMapPresetItemController* row)
{
    if (parent != nullptr)
        parent->onDuplicateTimestretchPolyMapPresetButtonClicked(row);
}

void QvControllerBubblingNode::downloadInProgress()
{
    if (parent != nullptr)
        parent->downloadInProgress();
}

void QvControllerBubblingNode::onSearch(const std::string& text)
{
    if (parent != nullptr)
        parent->onSearch(text);
}

void QvControllerBubblingNode::onBubblingBeforeInstrumentRemoved(QvInstrumentItemController* row)
{
    if (parent != nullptr)
        parent->onBubblingBeforeInstrumentRemoved(row);
}

void QvControllerBubblingNode::onDownloadsInProgress(bool inProgress)
{
    if (parent != nullptr)
        parent->onDownloadsInProgress(inProgress);
}

void QvControllerBubblingNode::onLoadingStateChanged(bool isShopPageLoading)
{
    if (parent != nullptr)
        parent->onLoadingStateChanged(isShopPageLoading);
}

} // namespace Sampler
