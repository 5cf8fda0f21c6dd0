// Connects an effect bus to its strip.

#pragma once

#include "QvFrontend/Mixer/Strips/StripController.h"

namespace Sampler
{

class QvInstrumentModel;
class QvMicFxModel;
class QvMixerFXItem;

/// The knobs and the choice of a send change nothing.
class QvMixerFXPositionController : public StripController
{
public:
    using StripController::StripController;

    /// Does nothing when strip and bus are the ones it has. The instrument outlives the controller.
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
