// How the widgets of the mixer's strips are drawn.

#pragma once

#include "QvFrontend/Toolkit/Look/SliderLooks.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

/// Yellow marks a state that comes from other strips, or on which a remote's members differ.
inline juce::Colour getMarkColour(bool isMarked)
{
    return isMarked ? juce::Colours::yellow : juce::Colours::black;
}

/// Of the text on a switch that is off.
inline juce::Colour getSwitchTextColour(bool isMarked)
{
    return isMarked ? getMarkColour(true) : QvLookAndFeel::getQvColour(QvColours::light);
}

/// A track on a ruler, filled with the slider's track colour, and a scale beside it.
class QvMixerVolumeSliderLF : public QvLookAndFeel
{
public:
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                          float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
};

/// A thumb on a base line from "L" to "R". The line is yellow while the slider's track colour is.
class QvMixerBalanceSliderLF : public QvLookAndFeel
{
public:
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                          float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
    juce::Slider::SliderLayout getSliderLayout(juce::Slider& slider) override { return {slider.getLocalBounds(), {}}; }
};

/// Only the text, without box or arrow.
class QvComboBoxOutputMixerLF : public QvLookAndFeel
{
public:
    QvComboBoxOutputMixerLF();

    void drawComboBox(juce::Graphics&, int, int, bool, int, int, int, int, juce::ComboBox&) override {}
    juce::Label* createComboBoxTextBox(juce::ComboBox&) override;
    void positionComboBoxText(juce::ComboBox&, juce::Label&) override;
};

/// All strips share one, through a juce::SharedResourcePointer.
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
