// Connects a microphone position to its strip.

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

    /// Does nothing when strip and position are the ones it has: positions are sorted far more often than they move.
    void bind(QvMixerItem& item, std::shared_ptr<QvMicPositionModel> position, const QvInstrumentModel& instrument);
    QvMicPositionModel* getMicPositionModel() const { return micPosition.get(); }

private:
    QvMixerItem* strip = nullptr;
    std::shared_ptr<QvMicPositionModel> micPosition;
};

} // namespace Sampler
