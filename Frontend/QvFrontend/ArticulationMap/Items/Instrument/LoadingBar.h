// The line that grows under an instrument's name while it preloads, with three pulsing dots before it.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// It moves for as long as it exists, and calls back for each frame.
class LoadingBar : private juce::Timer
{
public:
    explicit LoadingBar(std::function<void()> frameCallback);

    /// From 0 to 1. The bar glides towards it.
    void setProgress(double progress);
    void paint(juce::Graphics& graphics, float width, float height) const;

private:
    void timerCallback() override;
    void paintDots(juce::Graphics& graphics, juce::Rectangle<float> area) const;

    const std::function<void()> onFrame;
    double start = 0, target = 0, shown = 0;
    float dotPhase = 0;
};

} // namespace Sampler
