// Connects the "Env" page to the envelope of an articulation.

#pragma once

#include "QvFrontend/ArticulationOptions/Envelope/QvArticulationEnvelopeOptionsView.h"
#include "QvFrontend/ArticulationOptions/OptionController.h"

namespace Sampler
{

class QvEnvelopeOptionsModel;
class QvMainOptionsModel;

// Listens to the view through a private base class, so that other code can't use this controller
// as a listener. It owns neither the view nor the models.
class QvArticulationEnvelopeOptionsController : public OptionController,
                                                private QvArticulationEnvelopeOptionsView::Listener
{
public:
    using OptionController::OptionController;
    ~QvArticulationEnvelopeOptionsController() override;

    void bindFrontend(QvArticulationEnvelopeOptionsView& pageView);
    // Keeps pointers to `options` and `patchContainer`, so both must exist as long as they are
    // bound.
    void bindBackend(QvEnvelopeOptionsModel& options, const QvMainOptionsModel& mainOptions,
                     QvPatchContainer& patchContainer);
    void unbindBackend() override;

private:
    void onAttackSlopeChanged(double slope) override;
    void onAttackChanged(double time) override;
    void onReleaseSlopeChanged(double slope) override;
    void onReleaseChanged(double time) override;
    // The definition is in the .cpp file, so only code there can use this template.
    template <typename Setting>
    void edit(Setting QvEnvelopeOptionsModel::*setting, double value);

    QvArticulationEnvelopeOptionsView* view = nullptr;
    // Null while no envelope is bound.
    QvEnvelopeOptionsModel* model = nullptr;
    // Only used while `model` isn't null.
    QvPatchContainer* patches = nullptr;
};

} // namespace Sampler
