// Connects an effect bus to its mixer strip.

#pragma once

#include "QvFrontend/Mixer/Strips/StripController.h"

namespace Sampler
{

class QvInstrumentModel;
class QvMicFxModel;
class QvMixerFXItem;

/// The knobs and the list of send outputs don't have any effect yet.
class QvMixerFXPositionController : public StripController
{
public:
    using StripController::StripController;

    /// Does nothing if the controller is already bound to this strip and this bus. `instrument` must outlive the
    /// controller.
    void bind(QvMixerFXItem& strip, std::shared_ptr<QvMicFxModel> bus, const QvInstrumentModel& instrument);
    QvMicFxModel* getMicFXPositionModel() const { return micFxModel.get(); }

private:
    void bindType();
    void onTypeValueChanged();
    void onTypeChanged();
    void installConvolutionPanel();
    void fillSendList();

    QvMixerFXItem* item = nullptr;
    std::shared_ptr<QvMicFxModel> micFxModel;
    const QvInstrumentModel* instrumentModel = nullptr;
};

} // namespace Sampler
