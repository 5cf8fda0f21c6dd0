/*
 * Extends the shared strip with a bypass switch, effect boxes, three knobs and an exchangeable
 * parameter panel. resized() first lets layOut() place the shared widgets, then positions the
 * knobs, the fader and the meter by hand, relative to the balance slider.
 */
#include "QvFrontend/Mixer/Strips/QvMixerFXItem.h"

namespace Sampler
{

QvMixerFXItem::QvMixerFXConvolutionComponent::QvMixerFXConvolutionComponent()
{
    impulseResponseComboBox.setLookAndFeel(&looks->comboBox);
    impulseResponseComboBox.setTextWhenNothingSelected("choose");
    impulseResponseComboBox.setTextWhenNoChoicesAvailable("(no choices)");
    addAndMakeVisible(impulseResponseComboBox);
}

QvMixerFXItem::QvMixerFXItem(const juce::String& name, juce::Colour colour) : MixerStrip(name, colour)
{
    for (auto& knob : genericKnobs)
    {
        knob.setSliderStyle(juce::Slider::RotaryHorizontalVerticalDrag);
        knob.setTextBoxStyle(juce::Slider::NoTextBox, true, 0, 0);
        knob.setLookAndFeel(&looks->knob);
        addAndMakeVisible(knob);
    }
    addSwitch(bypassButton);
    addChoice(sendOutputComboBox);
    addChoice(fxTypeComboBox);
}

void QvMixerFXItem::setBypassedBySolo(bool bypassed)
{
    // Only the text colours change. The toggle state still shows whether the bus itself is
    // bypassed.
    bypassButton.setColour(juce::TextButton::textColourOffId, getSwitchTextColour(bypassed));
    bypassButton.setColour(juce::TextButton::textColourOnId, getMarkColour(bypassed));
}

void QvMixerFXItem::setParameterPanel(std::unique_ptr<juce::Component> panel)
{
    fxParameterPanel = std::move(panel);
    addAndMakeVisible(fxParameterPanel.get());
    // The strip's size hasn't changed, so the new panel would get no bounds without this call.
    resized();
}

void QvMixerFXItem::resized()
{
    // The gap is as high as a panel, so the widgets below don't move when the panel comes or goes.
    const auto panel = fxParameterPanel ? centred(*fxParameterPanel, 61, 32) : gap(32);
    layOut({gap(15), juce::FlexItem(fxTypeComboBox).withHeight(19), gap(16), gap(38), gap(4), panel}, bypassButton,
           {gap(245)});

    // Must follow layOut(), which sets the balance slider's bottom. The first knob is centred 81
    // below it, so the fader starts 81 - 15 - 18 = 48 below it, exactly at the top of the 245
    // pixels reserved above.
    for (int y = balanceSlider.getBottom() + 81; auto& knob : genericKnobs)
        knob.setBounds(juce::Rectangle(30, 30).withCentre({16, std::exchange(y, y + 88)}));
    volumeSlider.setBounds(genericKnobs.front().getRight() + 10, genericKnobs.front().getY() - 18, 25, 226);
    levelMeter.setBounds(67, volumeSlider.getY() + 11, 5, 204);
}

void QvMixerFXItem::paint(juce::Graphics& graphics)
{
    graphics.fillAll(QvLookAndFeel::getQvColour(QvColours::warmPanel));
    MixerStrip::paint(graphics);
}

} // namespace Sampler
