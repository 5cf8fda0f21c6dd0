#include "QvFrontend/Library/QvLibrarySeriesController.h"

#include "QvBackend/Library/Series/QvLibrarySeriesModel.h"
#include "QvFrontend/Library/QvLibrarySeriesView.h"

namespace Sampler
{

QvLibrarySeriesController::QvLibrarySeriesController(MasterController& masterController,
                                                     juce::UndoManager& instanceUndoManager,
                                                     QvControllerBubblingNode* parentNode)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(parentNode)
{
}

void QvLibrarySeriesController::bind(QvLibrarySeriesView& seriesView, QvLibrarySeriesModel& seriesModel,
                                     QvSamplerModel& samplerModel)
{
    view = &seriesView;
    sampler = &samplerModel;
    series = seriesModel.weak_from_this();
    seriesId = seriesModel.id.get();

    addModelChangeHandler(seriesModel.title, &QvLibrarySeriesController::onTitleChanged, true);
    for (const auto& collection : seriesModel.collections.snapshot())
    {
        addModelHandler(collection->studio, &QvLibrarySeriesController::onDescriptionChanged);
        if (collection->isInstalled())
            addTile(*collection);
    }
    onDescriptionChanged();
    view->resized();
}

void QvLibrarySeriesController::addTile(QvLibraryCollectionModel& collection)
{
    auto& tile = *tiles.emplace_back(
        std::make_unique<QvLibraryCollectionController>(*getMasterController(), getUndoManager(), this));
    tile.bind(view->addCollectionView(), collection, *sampler);
    addComponentChangeListener(tile.getView().browseButton, [this, &tile] { onBrowseButton(tile); });
}

void QvLibrarySeriesController::onTitleChanged()
{
    if (const auto shown = series.lock())
        view->setTitleText(shown->title.get());
}

void QvLibrarySeriesController::onDescriptionChanged()
{
    const auto shown = series.lock();
    if (shown == nullptr)
        return;

    juce::StringArray studios;
    for (const auto& collection : shown->collections.snapshot())
        studios.addIfNotAlreadyThere(collection->studio.get());
    studios.removeEmptyStrings(false);
    view->setDescriptionText(studios.isEmpty() ? "" : "Recorded at " + studios.joinIntoString(", "));
}

void QvLibrarySeriesController::onBrowseButton(const QvLibraryCollectionController& tile)
{
    if (tile.getView().browseButton.getToggleState())
        openList(tile, nullptr);
    else
        view->closeList();
}

void QvLibrarySeriesController::openList(const QvLibraryCollectionController& tile, const juce::XmlElement* openness)
{
    const auto collection = tile.getCollection().lock();
    if (collection == nullptr)
        return tile.getView().browseButton.setToggleState(false, juce::dontSendNotification);

    view->instrumentList.setModel(*collection, *sampler, {}, openness);
    view->openList(tile.getView());
}

std::optional<QvLibrarySeriesController::OpenList> QvLibrarySeriesController::getOpenList() const
{
    const auto* tile = view->getOpenTile();
    if (tile == nullptr)
        return std::nullopt;
    return OpenList{seriesId, tile->collectionId, view->instrumentList.getOpennessState()};
}

void QvLibrarySeriesController::reopen(const OpenList& list)
{
    for (const auto& tile : tiles)
        if (list.seriesId == seriesId && list.collectionId == tile->getView().collectionId)
            return openList(*tile, list.openness.get());
}

void QvLibrarySeriesController::onLibraryCollectionClicked(QvLibraryCollectionController* collection)
{
    onLibraryCollectionClicked(this, collection);
}

} // namespace Sampler
