/*
 * Connects one microphone position to a strip whose name plate switches the position on and off.
 * bind() releases the old position before it stores the new one, because the callbacks read both
 * members.
 */
#include "QvFrontend/Mixer/Strips/QvMixerMicPositionController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvFrontend/Mixer/Strips/QvMixerItem.h"

namespace Sampler
{

void QvMixerMicPositionController::bind(QvMixerItem& item, std::shared_ptr<QvMicPositionModel> position,
                                        const QvInstrumentModel& instrument)
{
    if (strip == &item && micPosition == position)
        return;
    unbind();
    strip = &item;
    micPosition = std::move(position);

    strip->mergeButton.setVisible(false);
    strip->unwrapButton.setVisible(false);
    strip->setItemRemoteControlsOnOff(true);

    bindName(item, micPosition->title);
    bindColour(item, instrument.color);
    bindVolume(item, micPosition->volume);
    bindBalance(item, micPosition->balance);
    bindSoloAndMute(item, micPosition->solo, micPosition->mute, micPosition->mutedBySolo);
    bindOutput(item, micPosition->getOutputBusNames(), micPosition->outputBusIndex);
    bindMeter(item, [this] { return micPosition->getAmplitudeEnvelope(); });

    addComponentChangeListener(item.loadButton,
                               [this] { micPosition->enabled.set(strip->loadButton.getToggleState()); });
    // setItemColour() shows the full colour, so setLoaded() has to run after it for a disabled
    // position to look dimmed.
    follow(micPosition->enabled, [this](bool isOn) { strip->setLoaded(isOn); });
}

} // namespace Sampler
