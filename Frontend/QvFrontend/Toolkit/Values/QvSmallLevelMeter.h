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
    /// `from` and `to` are distances in pixels from the bottom of a vertical meter, or from the left end of a
    /// horizontal one.
    juce::Rectangle<float> getSection(float from, float to) const;

    const bool vertical;
    float value = 0.0f;
    const float minimum;
    const float maximum;
};

} // namespace Sampler
