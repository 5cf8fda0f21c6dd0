// Looks for JUCE's sliders. Like every look, each must outlive the widgets that use it.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// A flat track with a line at the slider's position.
class QvLinearSliderLF : public QvLookAndFeel
{
public:
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                          float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
};

/// A dark disc with a brown arc up to the value, and a light pointer.
class QvRotarySlider : public QvLookAndFeel
{
public:
    void drawRotarySlider(juce::Graphics&, int x, int y, int width, int height, float proportion, float startAngle,
                          float endAngle, juce::Slider&) override;
};

} // namespace Sampler
