// Connects an articulation to its "Main" page, where the user changes its volume, and switches legato, releases and the
// sustain pedal on or off.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionController.h"

namespace Sampler
{

class QvArticulationMainOptionsView;
class QvArticulationModel;

/// The crossfade between dynamic layers is needed if legato is on, or if the modulation wheel controls the dynamics. In
/// both cases, this class switches the crossfade on and hides its button.
class QvArticulationMainOptionsController : public OptionController
{
public:
    using OptionController::OptionController;

    void bindFrontend(QvArticulationMainOptionsView& pageView) { view = &pageView; }
    void bindBackend(QvArticulationModel& shown, QvPatchContainer& patches);
    void unbindBackend() override;

    void onPurgeChanged();
    /// Opens the time-stretch dialog. So far, nothing calls this function.
    void onTimeStretchValueChanged();

private:
    void bindControls(QvPatchContainer& patches);
    void updateAvailableControls();

    void onLegatoValueChanged();
    void onAutoSustainValueChanged();
    void onTimeStretchConfirmed();
    void onLegatoChanged();
    void onCCVelocityChanged();
    void requireXFadeIfNeeded();

    QvArticulationMainOptionsView* view = nullptr;
    QvArticulationModel* articulation = nullptr;
};

} // namespace Sampler
