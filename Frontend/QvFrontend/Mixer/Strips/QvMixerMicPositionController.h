#pragma once

#include "QvFrontend/Mixer/Strips/StripController.h"

namespace Sampler
{

class QvInstrumentModel;
class QvMicPositionModel;

class QvMixerMicPositionController : public StripController
{
public:
    using StripController::StripController;

    /// Does nothing if the controller is already bound to this strip and this position. This happens often, because all
    /// strips are bound again whenever the positions are sorted.
    void bind(QvMixerItem& item, std::shared_ptr<QvMicPositionModel> position, const QvInstrumentModel& instrument);
    QvMicPositionModel* getMicPositionModel() const { return micPosition.get(); }

private:
    QvMixerItem* strip = nullptr;
    std::shared_ptr<QvMicPositionModel> micPosition;
};

} // namespace Sampler
