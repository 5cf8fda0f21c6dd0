// What drives the selected preset, and whether it fades or switches.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionController.h"

namespace Sampler
{

class QvPolyMapPresetModel;
class QvPolyMapPresetOptionsView;
class QvSamplerModel;

class QvPolyMapPresetOptionsController : public OptionController
{
public:
    using OptionController::OptionController;

    /// The view outlives the controller.
    void bindFrontend(QvPolyMapPresetOptionsView& optionsView) { view = &optionsView; }
    /// Keeps the preset alive until the next binding, or until unbindBackend().
    void bindBackend(QvPolyMapPresetModel& shownPreset, QvSamplerModel&);
    void unbindBackend() override;

private:
    void onCCVelocityButtonClicked(const juce::Button& button);
    void onXfadeButtonClicked();
    void onPerformanceModeChanged();
    void onPerformanceTrackingTypeChanged();

    QvPolyMapPresetOptionsView* view = nullptr;
    std::shared_ptr<QvPolyMapPresetModel> preset;
};

} // namespace Sampler
