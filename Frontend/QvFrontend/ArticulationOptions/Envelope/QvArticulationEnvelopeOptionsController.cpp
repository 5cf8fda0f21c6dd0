/*
 * Carries envelope values between the model and the "Env" page. Changes in the model go to the
 * setters of the view. Edits by the user arrive through the listener callbacks, which all write to
 * the model through `edit`. bindFrontend must come before bindBackend, because the connections use
 * `view` without a check.
 */
#include "QvFrontend/ArticulationOptions/Envelope/QvArticulationEnvelopeOptionsController.h"

#include "QvBackend/Articulation/Options/QvEnvelopeOptionsModel.h"
#include "QvBackend/Articulation/Options/QvMainOptionsModel.h"

namespace Sampler
{

QvArticulationEnvelopeOptionsController::~QvArticulationEnvelopeOptionsController()
{
    // `view` is null if bindFrontend was never called. Otherwise the view must still exist here,
    // so that it can forget this listener.
    if (view != nullptr)
        view->removeListener(this);
}

void QvArticulationEnvelopeOptionsController::bindFrontend(QvArticulationEnvelopeOptionsView& pageView)
{
    view = &pageView;
    view->addListener(this);
}

void QvArticulationEnvelopeOptionsController::bindBackend(QvEnvelopeOptionsModel& options,
                                                          const QvMainOptionsModel& mainOptions,
                                                          QvPatchContainer& patchContainer)
{
    // This sets `model` to null, so it must come before the new model is stored.
    unbindBackend();
    model = &options;
    patches = &patchContainer;
    // The argument `false` keeps the view from reporting the value back as an edit by the user.
    follow(options.adhsrFilterAttackSlope, [this](float slope) { view->setAttackSlope(slope, false); });
    follow(options.adhsrFilterAttack, [this](float time) { view->setAttack(time, false); });
    follow(options.adhsrFilterReleaseSlope, [this](float slope) { view->setReleaseSlope(slope, false); });
    follow(options.adhsrFilterRelease, [this](float time) { view->setRelease(time, false); });
    follow(mainOptions.releases, [this](bool isOn) { view->setReleasesEnabled(isOn); });
}

void QvArticulationEnvelopeOptionsController::unbindBackend()
{
    OptionController::unbindBackend();
    // From now on, `edit` ignores changes from the view.
    model = nullptr;
}

// The member pointer selects the setting, so the four callbacks share the null check and the
// redeploy scope.
template <typename Setting>
void QvArticulationEnvelopeOptionsController::edit(Setting QvEnvelopeOptionsModel::*setting, double value)
{
    if (model == nullptr)
        return;
    // The scope must begin before the value is set and lasts until the function returns.
    const DeferredRedeploy scope(*patches);
    (model->*setting).set(static_cast<float>(value));
}

void QvArticulationEnvelopeOptionsController::onAttackSlopeChanged(double slope)
{
    edit(&QvEnvelopeOptionsModel::adhsrFilterAttackSlope, slope);
}

void QvArticulationEnvelopeOptionsController::onAttackChanged(double time)
{
    edit(&QvEnvelopeOptionsModel::adhsrFilterAttack, time);
}

void QvArticulationEnvelopeOptionsController::onReleaseSlopeChanged(double slope)
{
    edit(&QvEnvelopeOptionsModel::adhsrFilterReleaseSlope, slope);
}

void QvArticulationEnvelopeOptionsController::onReleaseChanged(double time)
{
    edit(&QvEnvelopeOptionsModel::adhsrFilterRelease, time);
}

} // namespace Sampler
