// A pitch or modulation wheel, from 0 to 127.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

class QvWheel : public SelfStyled<juce::Slider>
{
public:
    /// With a spring it rests at 64, and returns there when it is let go.
    QvWheel(const juce::String& name, bool springReturn);

    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void stoppedDragging() override;
    void drawRotarySlider(juce::Graphics& g, int, int, int, int, float, float, float, juce::Slider&) override;

private:
    /// In pixels, from one end to the other. The pointer may not get further down than to the window's edge, and has to
    /// bring the wheel to 0 on the way.
    static constexpr int wayUp = 250;
    int wayDown = wayUp;
    const bool hasSpring;
    const juce::Image filmStrip;
    const std::unique_ptr<juce::Drawable> overlay;
};

} // namespace Sampler
