/*
 * Keeps three buttons and two properties of a preset in step. Clicks write to the preset, and its
 * change handlers set the buttons without a notification, so an update does not come back as a
 * click. The view must be bound before bindBackend(), which accesses its buttons.
 */
#include "QvFrontend/ArticulationOptions/QvPolyMapPresetOptionsController.h"

#include "QvBackend/Articulation/QvPolyMapPresetModel.h"
#include "QvFrontend/ArticulationOptions/QvPolyMapPresetOptionsView.h"

namespace Sampler
{

void QvPolyMapPresetOptionsController::bindBackend(QvPolyMapPresetModel& shownPreset, QvSamplerModel&)
{
    using Self = QvPolyMapPresetOptionsController;
    // Keeps the preset alive if it is already the bound one and unbindBackend() drops the
    // reference held so far.
    auto held = shownPreset.shared_from_this();
    unbindBackend();
    preset = std::move(held);

    addModelChangeHandler(preset->polyMapPerformanceMode, &Self::onPerformanceModeChanged, true);
    addModelChangeHandler(preset->polyMapTrackingType, &Self::onPerformanceTrackingTypeChanged, true);
    for (juce::Button* button : {&view->velocityButton, &view->ccButton})
        onEdit(*button, [this, button] { onCCVelocityButtonClicked(*button); });
    onEdit(view->xfadeButton, [this] { onXfadeButtonClicked(); });
}

void QvPolyMapPresetOptionsController::unbindBackend()
{
    // The base class unbinds while the preset still exists. Only then is it released.
    OptionController::unbindBackend();
    preset.reset();
}

void QvPolyMapPresetOptionsController::onCCVelocityButtonClicked(const juce::Button& button)
{
    using enum QvPolyMapTrackingType;
    // Clicking a button also calls this function for the button that was on before. Ignore that call.
    if (button.getToggleState())
        preset->polyMapTrackingType.set(&button == &view->ccButton ? CC : VELOCITY);
}

void QvPolyMapPresetOptionsController::onXfadeButtonClicked()
{
    using enum QvPolyMapPerformanceMode;
    preset->polyMapPerformanceMode.set(view->xfadeButton.getToggleState() ? XFADE : SWITCH);
}

void QvPolyMapPresetOptionsController::onPerformanceModeChanged()
{
    view->xfadeButton.setToggleState(preset->polyMapPerformanceMode.equals(QvPolyMapPerformanceMode::XFADE),
                                     juce::dontSendNotification);
}

void QvPolyMapPresetOptionsController::onPerformanceTrackingTypeChanged()
{
    // Only switches buttons on. A tracking type other than these two leaves both as they are.
    if (preset->polyMapTrackingType.equals(QvPolyMapTrackingType::VELOCITY))
        view->velocityButton.setToggleState(true, juce::dontSendNotification);
    else if (preset->polyMapTrackingType.equals(QvPolyMapTrackingType::CC))
        view->ccButton.setToggleState(true, juce::dontSendNotification);
}

} // namespace Sampler
