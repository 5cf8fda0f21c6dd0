// A pitch wheel or modulation wheel with values from 0 to 127.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

class QvWheel : public SelfStyled<juce::Slider>
{
public:
    /// If `springReturn` is true, the wheel starts at 64, and returns to 64 when the user releases it.
    QvWheel(const juce::String& name, bool springReturn);

    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void stoppedDragging() override;
    void drawRotarySlider(juce::Graphics& g, int, int, int, int, float, float, float, juce::Slider&) override;

private:
    /// How many pixels the pointer has to move to turn the wheel from one end to the other. `dragDistanceDown` is
    /// shorter if the wheel is near the bottom of the window. Otherwise the pointer would reach the edge before the
    /// wheel reaches 0.
    static constexpr int dragDistanceUp = 250;
    int dragDistanceDown = dragDistanceUp;
    const bool hasSpring;
    const juce::Image filmStrip;
    const std::unique_ptr<juce::Drawable> overlay;
};

} // namespace Sampler
