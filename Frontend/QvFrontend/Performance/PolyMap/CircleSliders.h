// The concentric sliders that make up the poly-map circle, and their looks.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// A zone. Its value is its last one on the axis, and it takes clicks at its end and on its label only.
class CustomSlider : public juce::Slider
{
public:
    CustomSlider() : Slider(Rotary, NoTextBox) {}

    /// Zones that start at the same value have an empty span, which a slider's range can't be.
    void setSpan(int from, int to);
    int getFrom() const { return spanStart; }
    int getTo() const { return spanEnd; }

    bool hitTest(int x, int y) override;

    bool isHighlighted = false;

private:
    int spanStart = 0, spanEnd = 0;
};

/// An arc beside the circle. It takes clicks near the arc and on its pill only.
class CustomDynamicSlider : public juce::Slider
{
public:
    CustomDynamicSlider() : Slider(Rotary, NoTextBox) {}

    bool hitTest(int x, int y) override;
};

/// For a CustomSlider.
class CenterPieceSliderLookAndFeel : public QvLookAndFeel
{
public:
    void drawRotarySlider(juce::Graphics&, int, int, int, int, float, float, float, juce::Slider&) override;
};

class CenterPieceVisualizerSliderLookAndFeel : public juce::LookAndFeel_V4
{
public:
    void drawRotarySlider(juce::Graphics&, int, int, int, int, float, float, float, juce::Slider&) override;
};

class CenterPieceDynamicSliderLookAndFeel : public QvLookAndFeel
{
public:
    void drawRotarySlider(juce::Graphics&, int, int, int, int, float, float, float, juce::Slider&) override;
};

} // namespace Sampler
