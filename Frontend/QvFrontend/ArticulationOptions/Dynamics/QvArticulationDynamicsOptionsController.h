// Ties the "Dyn" page to an articulation's dynamics.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionController.h"

namespace Sampler
{

class QvArticulationDynamicsOptionsComponent;
class QvDynamicLayerModel;
class QvDynamicsOptionsModel;

/// Ties one layer, which it holds weakly, to its button.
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
    /// Layers that are added or renamed later show at the next binding.
    void bindBackend(QvDynamicsOptionsModel& options, QvPatchContainer& patches);
    void unbindBackend() override;

private:
    void onCutOffFilterCheckboxChanged(QvDynamicsOptionsModel& options);

    QvArticulationDynamicsOptionsComponent* view = nullptr;
    std::vector<std::unique_ptr<QvArticulationDynamicLayerController>> layers;
};

} // namespace Sampler
