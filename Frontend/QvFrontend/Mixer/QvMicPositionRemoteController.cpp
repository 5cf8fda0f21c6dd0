#include "QvFrontend/Mixer/QvMicPositionRemoteController.h"

#include "QvBackend/Microphone/QvMicPositionRemote.h"
#include "QvFrontend/Mixer/QvMixerSection.h"

namespace Sampler
{

void QvMicPositionRemoteController::bind(QvMixerSection& mixerSection,
                                         std::shared_ptr<QvMicPositionRemote> micPositionRemote)
{
    unbind();
    section = &mixerSection;
    remote = std::move(micPositionRemote);

    auto& strip = section->mainItem;
    strip.unwrapButton.setVisible(false);
    strip.mergeButton.setVisible(false);
    strip.setItemRemoteControlsOnOff(true);
    strip.setItemColour(QvLookAndFeel::getQvColour(QvColours::window));

    bindName(strip, remote->name);
    bindVolume(strip, remote->volume);
    bindBalance(strip, remote->balance);
    bindSwitch(strip.soloButton, remote->solo);
    bindSwitch(strip.muteButton, remote->mute);
    bindPartlyOnMark(strip.soloButton, remote->soloAverage);
    bindPartlyOnMark(strip.muteButton, remote->muteAverage);
    bindChoice(strip.outputComboBox, remote->getOutputBusNames(), remote->outputBusIndex, "various");
    bindMeter(
        strip, [this] { return remote->getAmplitudeEnvelope(); }, LevelSmoother(0));
    addComponentChangeListener(strip.loadButton,
                               [this, &strip] { remote->enabled.set(strip.loadButton.getToggleState()); });
    addModelChangeHandler(remote->enabled, &QvMicPositionRemoteController::onLoadChanged, true);
    addModelChangeHandler(remote->unevenVolume, &QvMicPositionRemoteController::onUnevenVolChanged, true);
    addModelChangeHandler(remote->unevenBalance, &QvMicPositionRemoteController::onUnevenPanChanged, true);
}

void QvMicPositionRemoteController::bindPartlyOnMark(juce::Button& button, const Property<float>& share)
{
    follow(share, [&](float value)
           { button.setColour(juce::TextButton::textColourOffId, getSwitchTextColour(value > 0 && value < 1)); });
}

void QvMicPositionRemoteController::onLoadChanged()
{
    section->mainItem.setLoaded(remote->enabled.get());
    // setLoaded() has changed the colour of the fader's track. This colour shows whether the microphone positions have
    // different volumes, so set it again.
    onUnevenVolChanged();
}

void QvMicPositionRemoteController::onUnevenVolChanged()
{
    section->mainItem.volumeSlider.setColour(juce::Slider::trackColourId, getMarkColour(remote->unevenVolume.get()));
}

void QvMicPositionRemoteController::onUnevenPanChanged()
{
    section->mainItem.balanceSlider.setColour(juce::Slider::trackColourId, getMarkColour(remote->unevenBalance.get()));
}

} // namespace Sampler
