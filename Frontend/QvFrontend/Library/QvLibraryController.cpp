/*
 * Connects the library page with the library and the sampler. bind() stores the three objects,
 * registers the handlers and fills the page. After that, updateView() is the central step: changes
 * of the library, a drive that responds again and a finished import all lead to it, and it
 * replaces all series and tiles. The keyboard is handled separately and follows the selected
 * instrument. Nothing but bind() sets the pointers, so it must run before the other methods.
 */
#include "QvFrontend/Library/QvLibraryController.h"

#include "Backend/Utilities/DriveAvailableEvent.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Library/Series/QvLibraryCollectionModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Library/Collection/QvLibraryCollectionView.h"
#include "QvFrontend/Library/CollectionOptionsController.h"
#include "QvFrontend/Library/QvLibrarySeriesController.h"
#include "QvFrontend/Library/QvLibraryView.h"
#include "QvFrontend/Library/QvLibraryViewThreadWithProgressWindow.h"
#include "QvFrontend/ReadonlyTooltip.h"

namespace Sampler
{

QvLibraryController::QvLibraryController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController),
      Undoable(instanceUndoManager),
      QvControllerBubblingNode(nullptr),
      keyboardController(masterController, instanceUndoManager)
{
}

QvLibraryController::~QvLibraryController() = default;

void QvLibraryController::bind(QvLibraryView& libraryView, QvLibraryModel& libraryModel, QvSamplerModel& samplerModel)
{
    view = &libraryView;
    library = &libraryModel;
    sampler = &samplerModel;

    keyboardController.bind(view->keyboard, *sampler);
    addModelChangeHandler(sampler->selectedEntryChanged, &QvLibraryController::bindBackend, true);
    addModelHandler(sampler->instruments.beforeRemoved, &QvLibraryController::onBeforeInstrunmentRemoved);

    addComponentChangeListener(view->content.importButton, [this] { onImportButton(); });
    addModelChangeHandler(library->readonly, &QvLibraryController::onReadonlyFlagSet, true);
    // The pictures of some collections may be on a drive that didn't respond before. So update the page when a drive
    // responds again.
    addModelHandler(getDriveAvailableEvent(), &QvLibraryController::updateView);
    options = std::make_unique<CollectionOptionsController>(*view, *sampler);
    updateView();
}

void QvLibraryController::updateView()
{
    // Save the scroll position and the open lists first, because they are lost with the old rows
    // and views.
    const auto viewPosition = view->viewport.getViewPosition();
    std::vector<QvLibrarySeriesController::OpenList> openLists;
    for (const auto& row : rows)
        if (auto list = row->getOpenList())
            openLists.push_back(std::move(*list));

    // The controllers go before the views they are bound to, so that no controller is left with a
    // view that no longer exists.
    rows.clear();
    view->content.resetSeries();

    // Start to listen before the library is read. Otherwise, changes could be missed.
    watcher.follow(*library);
    for (const auto& series : library->series.snapshot())
        if (series->isInstalled())
            addRow(*series);

    // Series may have been added or removed, so an old list can't be matched by the index of its
    // row. Instead, each row is offered each list.
    for (const auto& row : rows)
        for (const auto& list : openLists)
            row->reopen(list);
    // Lay out the content before scrolling. The viewport limits a position to the size of its
    // content, so a page without its final height would cut the old position off.
    view->content.resized();
    view->viewport.setViewPosition(viewPosition);
}

void QvLibraryController::addRow(QvLibrarySeriesModel& series)
{
    // The vector holds pointers, so this reference stays valid when more rows are added.
    auto& row =
        *rows.emplace_back(std::make_unique<QvLibrarySeriesController>(*getMasterController(), getUndoManager(), this));
    row.bind(view->content.addSeries(), series, *sampler);
    // The handler captures a weak pointer, so a button doesn't keep its collection alive.
    for (const auto& tile : row.getTiles())
        addComponentChangeListener(tile->getView().optionsButton,
                                   [this, collection = tile->getCollection()] { options->open(collection); });
}

void QvLibraryController::bindBackend()
{
    // If nothing is selected, the keyboard stays with the instrument it showed last. It is only
    // released when that instrument is removed.
    const auto selected = sampler->getSelectedInstrument();
    if (selected == nullptr || !sampler->hasSelectedEntry())
        return;
    keyboardInstrument = selected;
    keyboardController.bindBackend(*selected);
}

void QvLibraryController::onBeforeInstrunmentRemoved(std::size_t index)
{
    // The event comes before the removal, so `index` still refers to the instrument. Removing any
    // other instrument doesn't affect the keyboard.
    if (sampler->instruments.at(index) == keyboardInstrument.lock())
        keyboardController.unbindBackend();
}

void QvLibraryController::onReadonlyFlagSet()
{
    showReadonlyState(view->content.importButton, library->isReadonly());
}

void QvLibraryController::onImportButton()
{
    folderChooser = chooseFile({.kind = FileRequest::Kind::folder, .title = "Import/Open"},
                               [this](const juce::File& folder) { importFolder(folder); });
}

void QvLibraryController::importFolder(const juce::File& folder)
{
    lastImport = std::make_unique<QvLibraryViewThreadWithProgressWindow>(
        *library, folder, view->getTopLevelComponent(), [this](const std::string& id) { scrollToInstrument(id); });
}

void QvLibraryController::scrollToInstrument(const std::string& id)
{
    // Create the tiles now, because the one for the imported instrument may not exist yet.
    updateView();
    for (const auto& row : rows)
        for (const auto& tile : row->getTiles())
        {
            const auto collection = tile->getCollection().lock();
            if (collection == nullptr || collection->tryGetInstrumentWithId(id) == nullptr)
                continue;
            const auto& card = tile->getView();
            // The visible area is measured in coordinates of the content, so the tile has to be
            // converted to them. For example, if the tile is at 900 and the first tile is 40 below
            // the top of its series, the page scrolls to 860. A tile that is only partly visible
            // also causes scrolling.
            const auto area = view->content.getLocalArea(&card, card.getLocalBounds());
            // Scroll to the tile, but leave some space above it. This space is as high as the area above the first
            // tile, which contains the title of the series.
            if (!view->viewport.getViewArea().contains(area))
                view->viewport.setViewPosition(0, area.getY() - row->getTiles().front()->getView().getY());
        }
}

} // namespace Sampler
