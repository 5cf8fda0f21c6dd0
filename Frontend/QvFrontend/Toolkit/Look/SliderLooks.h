// LookAndFeel classes for JUCE's sliders. A look must outlive the widgets that use it.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// Draws a flat track with a line at the slider's position.
class QvLinearSliderLF : public QvLookAndFeel
{
public:
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position, float minPosition,
                          float maxPosition, juce::Slider::SliderStyle, juce::Slider&) override;
};

/// Draws a dark disc with a light pointer. A brown arc leads from the lowest value to the current one.
class QvRotarySlider : public QvLookAndFeel
{
public:
    void drawRotarySlider(juce::Graphics&, int x, int y, int width, int height, float proportion, float startAngle,
                          float endAngle, juce::Slider&) override;
};

} // namespace Sampler
