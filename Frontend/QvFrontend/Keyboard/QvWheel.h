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

    void stoppedDragging() override;
    void drawRotarySlider(juce::Graphics& g, int, int, int, int, float, float, float, juce::Slider&) override;

private:
    const bool hasSpring;
    const juce::Image filmStrip;
    const std::unique_ptr<juce::Drawable> overlay;
};

} // namespace Sampler
