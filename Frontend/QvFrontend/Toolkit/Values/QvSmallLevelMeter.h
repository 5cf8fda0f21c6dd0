// A thin bar that shows a level. It is grey, and dark red in the highest 5 % of its range.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Always shows the last value from setValue(). It doesn't smooth the level or hold peaks.
class QvSmallLevelMeter : public juce::Component
{
public:
    explicit QvSmallLevelMeter(bool isVertical, float lowest = 0.0f, float highest = 1.0f);

    /// Limits the value to the range. If the value isn't a number (NaN), the meter shows the minimum.
    void setValue(float newValue);
    float getValue() const { return value; }

    void paint(juce::Graphics& g) override;

private:
    /// Returns the part of the meter that lies between two distances from its lower end, in pixels.
    juce::Rectangle<float> getSection(float from, float to) const;

    const bool vertical;
    float value = 0.0f;
    const float minimum;
    const float maximum;
};

} // namespace Sampler
