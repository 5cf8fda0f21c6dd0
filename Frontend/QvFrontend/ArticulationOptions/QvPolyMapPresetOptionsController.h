// Connects a poly-map preset to the page with its options. There the user chooses whether velocity or a MIDI controller
// selects the articulations, and whether they are crossfaded.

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

    /// `optionsView` must outlive the controller.
    void bindFrontend(QvPolyMapPresetOptionsView& optionsView) { view = &optionsView; }
    /// Keeps the preset alive until another one is bound, or until unbindBackend() is called.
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
