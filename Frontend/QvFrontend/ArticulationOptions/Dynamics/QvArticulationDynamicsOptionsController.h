// Connects the "Dyn" page to the dynamics options of an articulation.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionController.h"

namespace Sampler
{

class QvArticulationDynamicsOptionsComponent;
class QvDynamicLayerModel;
class QvDynamicsOptionsModel;

/// Connects a dynamic layer to its button. Doesn't keep the layer alive.
class QvArticulationDynamicLayerController : public OptionController
{
public:
    using OptionController::OptionController;

    void bind(const std::shared_ptr<QvDynamicLayerModel>& layer, juce::Button& button,
              const QvDynamicsOptionsModel& options);
};

class QvArticulationDynamicsOptionsController : public OptionController
{
public:
    using OptionController::OptionController;

    void bindFrontend(QvArticulationDynamicsOptionsComponent& pageView) { view = &pageView; }
    /// If layers are added or renamed later, call this again to show the changes.
    void bindBackend(QvDynamicsOptionsModel& options, QvPatchContainer& patches);
    void unbindBackend() override;

private:
    void onCutOffFilterCheckboxChanged(QvDynamicsOptionsModel& options);

    QvArticulationDynamicsOptionsComponent* view = nullptr;
    std::vector<std::unique_ptr<QvArticulationDynamicLayerController>> layers;
};

} // namespace Sampler
