// Connects the variations panel with an instrument and its active articulations.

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

/// Connects an articulation with the slider that selects its variation.
class QvArticulationVariationsController : public Controller, public Undoable
{
public:
    QvArticulationVariationsController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    /// Call this only once. The item must outlive the controller.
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

    /// The panel must outlive the controller.
    void bind(QvVariationsComponent& variationsPanel);
    /// Keeps only a weak pointer to the instrument. To create the sliders, call init().
    void bindBackend(QvInstrumentModel& shownInstrument, QvSamplerModel& samplerModel);
    void unbindBackend();
    /// Creates a slider for each active articulation that has at least two variations. In the switch mode MONO, only
    /// the first active articulation can get a slider.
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
