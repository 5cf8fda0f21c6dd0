// Connects an instrument to its row in the articulation map. Owns the controllers for the rows of its articulations and
// presets.

#pragma once

#include "QvFrontend/ArticulationMap/Items/PolyMapPresets/QvPolyMapPresetItemController.h"
#include "QvFrontend/ArticulationMap/Items/RowList.h"

namespace Sampler
{

class QvInstrumentItemView;

class QvInstrumentItemController : public MapItemController, public QvPolyMapPresetItemController::Listener
{
public:
    using MapItemController::MapItemController;

    void bind(QvInstrumentItemView& itemView, InstrumentPtr instrumentModel, QvSamplerModel& samplerModel);

    // These update the instrument's row, and the rows of its articulations and presets.
    void showSelection();
    void showActive();

    void selectInstrumentPMP() override;

    /// If the last articulation or preset is removed, the instrument is removed too.
    void onRemoveArticulationClicked(QvArticulationItemController* row) override;
    void onRemovePolyMapPresetClicked(QvPolyMapPresetItemController* row) override;
    void onDuplicateArticulationButtonClicked(QvArticulationItemController* row) override;
    void onDuplicatePolyMapPresetButtonClicked(QvPolyMapPresetItemController* row) override;
    void onDuplicateTimestretchArticulationButtonClicked(QvArticulationItemController*) override {}
    void onDuplicateTimestretchPolyMapPresetButtonClicked(QvPolyMapPresetItemController*) override {}

    /// Accepts articulations and presets only if they come from the same library instrument as this instrument. If the
    /// user drops a whole library instrument here, it replaces this instrument.
    bool isInterestedInArticulationDrag(const QvInstrumentModel& source) override;
    bool onArticulationDropped(QvInstrumentModel& source, QvArticulationModel& articulation, int place) override;
    bool onPolyMapPresetDropped(QvInstrumentModel& source, QvPolyMapPresetModel& preset, int place) override;
    bool onLibraryInstrumentDropped(const QvLibraryInstrumentModel& source, int) override;
    bool onLibraryInstrumentDropped(const QvLibraryInstrumentModel& source, const LibraryEntries& entries,
                                    int) override;
    bool isInterestedInLibraryArticulationsDrag(const QvLibraryInstrumentModel& source, const LibraryEntries&) override;
    bool onLibraryArticulationsDropped(const QvLibraryInstrumentModel& source, const LibraryEntries& entries,
                                       int place) override;

private:
    using ChildRows = RowList<QvSharedSort, ChildItemController>;

    template <typename View, typename RowController, typename Model, typename... Extra>
    ChildRows::Row makeRow(const ChildPtr& child, Extra&... extra);
    ChildRows::Row makeChildRow(const ChildPtr& child);

    void onClick(juce::ModifierKeys) override;
    void onContextMenuClicked(int itemId) override;
    void requestRemoval() override { onRemoveInstrumentClicked(this); }
    void removeAndSelectNeighbour(ChildPtr child);

    void onPreloadChanged();
    void timerCallback() override;

    QvInstrumentItemView* view = nullptr;
    std::optional<ChildRows> childRows;
};

} // namespace Sampler
