// Shows the progress while the samples of an instrument are preloaded: three pulsing dots, and a line that grows under
// the name.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// The animation runs as long as the object exists. Calls `frameCallback` for each frame, so that the owner can repaint
/// the bar.
class LoadingBar : private juce::Timer
{
public:
    explicit LoadingBar(std::function<void()> frameCallback);

    /// `progress` lies between 0 and 1. The bar moves there smoothly.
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
