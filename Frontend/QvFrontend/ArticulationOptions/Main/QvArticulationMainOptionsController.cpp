/*
 * Passes the user's edits to the articulation, and updates the page when the articulation changes.
 * Rules that involve several properties are applied in both directions: edit handlers set
 * dependent properties, and model handlers adjust the dependent buttons. bindFrontend() has to be
 * called before bindBackend(), because binding already uses the page.
 */
#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsController.h"

#include "QvBackend/Articulation/QvArticulationModel.h"
#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsView.h"
#include "QvFrontend/Toolkit/Dialogs/CentredDialog.h"

namespace Sampler
{

void QvArticulationMainOptionsController::bindBackend(QvArticulationModel& shown, QvPatchContainer& patches)
{
    // This also clears `articulation`, so it must come before the assignment. The two calls after
    // the assignment use the pointer without checking it.
    unbindBackend();
    articulation = &shown;
    bindControls(patches);
    updateAvailableControls();
}

void QvArticulationMainOptionsController::unbindBackend()
{
    // The handlers use `articulation` without a null check, so they are removed before it is
    // cleared.
    OptionController::unbindBackend();
    articulation = nullptr;
}

void QvArticulationMainOptionsController::bindControls(QvPatchContainer& patches)
{
    using Self = QvArticulationMainOptionsController;
    auto& options = articulation->mainOptions;

    addModelChangeHandler(articulation->legatoOptions.legato, &Self::onLegatoChanged, true);
    addModelChangeHandler(options.modwheelControl, &Self::onCCVelocityChanged, true);
    follow(options.xfade, [this](bool isOn) { view->xfadeButton.setButtonText(isOn ? "XFade" : "Switch"); });
    followOnButton(options.autoSustainEnabled, view->autoSustainButton);

    // Legato and auto sustain don't use bindButton(), because a click on either of them can change
    // a second property too.
    onEdit(view->legatoButton, [this] { onLegatoValueChanged(); });
    onEdit(view->autoSustainButton, [this] { onAutoSustainValueChanged(); });
    onEdit(view->timeStretchContent.okButton, [this] { onTimeStretchConfirmed(); });

    bindButton(view->purgeButton, options.purge);
    bindButton(view->xfadeButton, options.xfade);
    bindButton(view->ccButton, options.modwheelControl);
    bindButton(view->releasesButton, options.releases);
    bindButton(view->sustainPedalButton, options.sustainPedalEnabled);
    bindSlider(view->volumeKnob, articulation->volume, patches);
    bindSlider(view->releaseVolumeSlider, options.releaseVolume, patches);
}

// Sets what depends on the abilities of the articulation. Releases can be switched only while
// legato is off. The auto sustain and sustain pedal buttons share one place on the page, so
// exactly one of them is made visible.
void QvArticulationMainOptionsController::updateAvailableControls()
{
    const auto& options = articulation->mainOptions;
    const auto& legatoOptions = articulation->legatoOptions;
    const bool canSwitchReleases = options.canUseReleases.get() && !legatoOptions.legato.get();
    view->releasesButton.setEnabled(canSwitchReleases);
    view->releaseVolumeSlider.setEnabled(canSwitchReleases);
    view->autoSustainButton.setVisible(options.canUseAutoSustain.get());
    view->sustainPedalButton.setVisible(!options.canUseAutoSustain.get());
    view->legatoButton.setEnabled(legatoOptions.legato.get() || legatoOptions.canUseAdaptiveLegato.get());
}

void QvArticulationMainOptionsController::onLegatoValueChanged()
{
    const bool isOn = view->legatoButton.getToggleState();
    // Legato brings the releases with it. Switching legato off doesn't undo this, so the releases
    // stay on.
    if (isOn)
        articulation->mainOptions.releases.set(true);
    articulation->legatoOptions.legato.set(isOn);
}

// The two properties are kept opposite: switching auto sustain on turns the sustain pedal off, and
// the other way round.
void QvArticulationMainOptionsController::onAutoSustainValueChanged()
{
    const bool isOn = view->autoSustainButton.getToggleState();
    articulation->mainOptions.autoSustainEnabled.set(isOn);
    articulation->mainOptions.sustainPedalEnabled.set(!isOn);
}

void QvArticulationMainOptionsController::onPurgeChanged()
{
    // This function is public and may be called while no articulation is bound.
    if (articulation != nullptr)
        view->purgeButton.setToggleState(articulation->mainOptions.purge.get(), juce::dontSendNotification);
}

// While legato is on, the releases button is shown as pressed and locked, whatever its property
// says. When legato goes off, the button shows the property again.
void QvArticulationMainOptionsController::onLegatoChanged()
{
    const bool isOn = articulation->legatoOptions.legato.get();
    view->legatoButton.setToggleState(isOn, juce::dontSendNotification);
    view->releasesButton.setToggleState(isOn || articulation->mainOptions.releases.get(), juce::dontSendNotification);
    view->releasesButton.setEnabled(!isOn);
    requireXFadeIfNeeded();
}

void QvArticulationMainOptionsController::onCCVelocityChanged()
{
    view->ccButton.setButtonText(articulation->mainOptions.modwheelControl.get() ? "CC" : "Vel");
    requireXFadeIfNeeded();
}

// Both callers need the combined condition: if legato goes off while the modulation wheel is still
// in control, the button must stay hidden. When neither needs the crossfade any more, the button
// returns, but the crossfade stays on until the user changes it.
void QvArticulationMainOptionsController::requireXFadeIfNeeded()
{
    const bool isNeeded = articulation->legatoOptions.legato.get() || articulation->mainOptions.modwheelControl.get();
    view->xfadeButton.setVisible(!isNeeded);
    if (isNeeded)
        articulation->mainOptions.xfade.set(true);
}

void QvArticulationMainOptionsController::onTimeStretchValueChanged()
{
    // The page owns the dialog. Assigning a new one deletes the one from an earlier call.
    view->timeStretchDialog = launchCentredDialog(view->timeStretchContent, *view);
}

void QvArticulationMainOptionsController::onTimeStretchConfirmed()
{
    // The pointer is null until a dialog has been launched.
    if (view->timeStretchDialog)
        view->timeStretchDialog->dismiss();
}

} // namespace Sampler
