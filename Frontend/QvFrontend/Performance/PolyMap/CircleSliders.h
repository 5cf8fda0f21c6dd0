// The sliders of the poly-map circle (QvPolyMapView), and the classes that draw them.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// A zone of the poly-map circle. It shows for which values of velocity or of a controller an articulation is played.
/// The value of the slider is the end of the zone. The slider reacts to the mouse only at this end and on its label.
class CustomSlider : public juce::Slider
{
public:
    CustomSlider() : Slider(Rotary, NoTextBox) {}

    /// Sets the values at which the zone begins and ends. If both values are equal, the zone is empty. A juce::Slider
    /// can't have an empty range, so this class stores the values itself.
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
