// Draws the widgets of the mixer strips.

#pragma once

#include "QvFrontend/Toolkit/Look/SliderLooks.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

/// Yellow marks a strip that is silent because another strip is soloed. On a strip that controls several microphone
/// positions, it marks a setting that isn't the same for all of them.
inline juce::Colour getMarkColour(bool isMarked)
{
    return isMarked ? juce::Colours::yellow : juce::Colours::black;
}

/// Returns the text colour for a switch that is off. See getMarkColour() for the meaning of `isMarked`.
inline juce::Colour getSwitchTextColour(bool isMarked)
{
    return isMarked ? getMarkColour(true) : QvLookAndFeel::getQvColour(QvColours::light);
}

/// Draws a fader with a dB scale.
class QvMixerVolumeSliderLF : public QvLookAndFeel
{
public:
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                          float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
};

/// Draws a thumb on a line from "L" to "R". To mark the setting with a yellow line, set the slider's track colour to
/// getMarkColour(true).
class QvMixerBalanceSliderLF : public QvLookAndFeel
{
public:
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                          float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
    juce::Slider::SliderLayout getSliderLayout(juce::Slider& slider) override { return {slider.getLocalBounds(), {}}; }
};

/// Draws only the text of a combo box, without a frame or an arrow.
class QvComboBoxOutputMixerLF : public QvLookAndFeel
{
public:
    QvComboBoxOutputMixerLF();

    void drawComboBox(juce::Graphics&, int, int, bool, int, int, int, int, juce::ComboBox&) override {}
    juce::Label* createComboBoxTextBox(juce::ComboBox&) override;
    void positionComboBoxText(juce::ComboBox&, juce::Label&) override;
};

/// The look-and-feel objects of the mixer strips. All strips share them through a juce::SharedResourcePointer.
struct StripLooks
{
    StripLooks();

    QvRoundedCornerButtonLF switchButton{false, 12, 0}, mergeButton{false, 12, 1};
    QvMixerVolumeSliderLF volumeSlider;
    QvMixerBalanceSliderLF balanceSlider;
    QvComboBoxOutputMixerLF comboBox;
    QvRotarySlider knob;
    const std::unique_ptr<juce::Drawable> unwrapArrowRight, unwrapArrowLeft;
};

} // namespace Sampler
