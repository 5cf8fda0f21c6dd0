// Manages the rows of the loaded instruments. Also handles objects that the user drops between two of these rows.

#pragma once

#include "QvFrontend/ArticulationMap/Items/Instrument/QvInstrumentItemController.h"

namespace Sampler
{

class QvArticulationMapItemsView;

class QvArticulationMapItemsController : public Controller,
                                         public Undoable,
                                         public QvControllerBubblingNode,
                                         public QvArticulationMapDropListener
{
public:
    QvArticulationMapItemsController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                     QvControllerBubblingNode* parentNode);
    ~QvArticulationMapItemsController() override;

    /// `itemsView` and `samplerModel` must outlive the controller.
    void bind(QvArticulationMapItemsView& itemsView, QvSamplerModel& samplerModel);

    void onRemoveInstrumentClicked(QvInstrumentItemController* row) override;

    bool onInstrumentDropped(QvInstrumentModel& instrument, int place) override;
    bool onArticulationDropped(QvInstrumentModel& source, QvArticulationModel& articulation, int place) override;
    bool onPolyMapPresetDropped(QvInstrumentModel& source, QvPolyMapPresetModel& preset, int place) override;
    bool onLibraryInstrumentDropped(const QvLibraryInstrumentModel& source, int place) override;
    bool onLibraryInstrumentDropped(const QvLibraryInstrumentModel& source, const LibraryEntries& entries,
                                    int place) override;
    bool onLibraryArticulationsDropped(const QvLibraryInstrumentModel& source, const LibraryEntries& entries,
                                       int place) override;

private:
    using Rows = RowList<QvInstrumentModel, QvInstrumentItemController>;

    void unbind();
    Rows::Row makeRow(const InstrumentPtr& instrument);
    void onBeforeInstrumentRemoved(std::size_t index);
    void onSelectedEntryChanged();
    void scrollToSelectedEntry();

    QvArticulationMapItemsView* view = nullptr;
    QvSamplerModel* sampler = nullptr;
    std::optional<Rows> rows;
};

} // namespace Sampler
