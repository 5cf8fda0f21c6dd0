/*
 * Connects the model of a collection to its tile. bind() has to run before the other methods are
 * used, because the view and the sampler are null until then. Changes of the title, the subtitle
 * or the picture's file name all lead to showCollection(), which copies the three values into the
 * tile again. The collection is held weakly, so its owner alone decides how long it lives.
 */
#include "QvFrontend/Library/Collection/QvLibraryCollectionController.h"

#include "Backend/Images/Pictures.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Library/Collection/QvLibraryCollectionView.h"
#include "QvFrontend/Library/Shared/DoubleClickLoading.h"
#include "QvFrontend/Library/Shared/LibraryDrawing.h"
#include "QvFrontend/ReadonlyTooltip.h"

namespace Sampler
{

QvLibraryCollectionController::QvLibraryCollectionController(MasterController& masterController,
                                                             juce::UndoManager& instanceUndoManager,
                                                             QvControllerBubblingNode* parentNode)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(parentNode)
{
}

void QvLibraryCollectionController::bind(QvLibraryCollectionView& tile, QvLibraryCollectionModel& collectionModel,
                                         QvSamplerModel& samplerModel)
{
    view = &tile;
    sampler = &samplerModel;
    collection = collectionModel.weak_from_this();
    // The id is copied only here. showCollection() doesn't refresh it.
    view->collectionId = collectionModel.id.get();

    for (const auto* text : {&collectionModel.title, &collectionModel.subtitle, &collectionModel.bigThumbnailFilename})
        addModelHandler(*text, &QvLibraryCollectionController::showCollection);
    // Fills the tile for the first time, without waiting for a change.
    showCollection();
    addModelChangeHandler(sampler->getLibraryModel().readonly, &QvLibraryCollectionController::onReadonlyFlagSet, true);
}

void QvLibraryCollectionController::showCollection()
{
    const auto shown = collection.lock();
    // A handler can still run after the collection was destroyed. The tile then keeps its last
    // content.
    if (shown == nullptr)
        return;
    view->title = shown->title.get();
    view->subtitle = LibraryDrawing::withoutNull(shown->subtitle.get());
    view->thumbnail = loadPicture(shown->bigThumbnailFilename.get());
    view->repaint();
}

void QvLibraryCollectionController::onReadonlyFlagSet()
{
    showReadonlyState(view->optionsButton, sampler->getLibraryModel().isReadonly());
}

void QvLibraryCollectionController::loadInstrumentIntoSampler(const QvLibraryInstrumentModel& instrument)
{
    DoubleClickLoading::loadWhole(*sampler, instrument);
}

} // namespace Sampler
