// Connects the variations panel to an instrument and its active articulations.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvArticulationModel;
class QvInstrumentModel;
class QvSamplerModel;
class QvVariationsComponent;
class QvVariationsComponentItem;

/// Ties one slider to its articulation, which it holds weakly.
class QvArticulationVariationsController : public Controller, public Undoable
{
public:
    QvArticulationVariationsController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    /// Once. The item outlives the controller.
    void bind(QvVariationsComponentItem& variationsItem, QvArticulationModel& shownArticulation);

    QvVariationsComponentItem* getVariationsComponentItem() const { return item; }
    std::shared_ptr<QvArticulationModel> getArticulationModel() const { return articulation.lock(); }

private:
    void onVariationChanged();
    void onSliderMoved();

    QvVariationsComponentItem* item = nullptr;
    std::weak_ptr<QvArticulationModel> articulation;
};

class QvVariationsController : public Controller, public Undoable
{
public:
    QvVariationsController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    /// The panel outlives the controller.
    void bind(QvVariationsComponent& variationsPanel);
    /// The instrument is held weakly. There are no sliders before init().
    void bindBackend(QvInstrumentModel& shownInstrument, QvSamplerModel& samplerModel);
    void unbindBackend();
    /// Gives a slider to each active articulation that has a choice of variations. In MONO only the first one counts.
    void init();

private:
    void clearItems();
    void addItem(QvArticulationModel& articulation);

    void onArticulationsChanged();
    void onBeforeArticulationRemoved(std::size_t index);
    void onVariationCCChanged();
    void onVariationCCValueChanged();
    void onMappingRulesSorted();

    std::vector<std::unique_ptr<QvArticulationVariationsController>> itemControllers;
    QvVariationsComponent* panel = nullptr;
    std::weak_ptr<QvInstrumentModel> instrument;
    QvSamplerModel* model = nullptr;
};

} // namespace Sampler
