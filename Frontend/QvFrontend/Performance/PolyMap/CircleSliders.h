// The sliders of the poly-map circle (QvPolyMapView), and the classes that draw them.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// A zone of the circle, which is the range of one articulation. The value of the slider is the end of this range. The
/// slider reacts to the mouse only at the end of the zone and on its label.
class CustomSlider : public juce::Slider
{
public:
    CustomSlider() : Slider(Rotary, NoTextBox) {}

    /// Sets the first and the last value of the zone. They can be equal, if several zones start at the same value. A
    /// juce::Slider can't have an empty range, so the zone stores these values itself.
    void setSpan(int from, int to);
    int getFrom() const { return spanStart; }
    int getTo() const { return spanEnd; }

    bool hitTest(int x, int y) override;

    bool isHighlighted = false;

private:
    int spanStart = 0, spanEnd = 0;
};

/// The arc next to the circle, with a handle that contains the word "Dynamic". The slider reacts to the mouse only near
/// the arc and on the handle.
class CustomDynamicSlider : public juce::Slider
{
public:
    CustomDynamicSlider() : Slider(Rotary, NoTextBox) {}

    bool hitTest(int x, int y) override;
};

/// Draws a CustomSlider.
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
