// A thin bar that shows one level: grey, and dark red in the last twentieth of its range.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// It keeps no time, history or peak: its owner pushes each value.
class QvSmallLevelMeter : public juce::Component
{
public:
    explicit QvSmallLevelMeter(bool isVertical, float lowest = 0.0f, float highest = 1.0f);

    /// Limited to the range. What is no number counts as the minimum.
    void setValue(float newValue);
    float getValue() const { return value; }

    void paint(juce::Graphics& g) override;

private:
    /// The part of the meter between two distances from its base line.
    juce::Rectangle<float> getSection(float from, float to) const;

    const bool vertical;
    float value = 0.0f;
    const float minimum;
    const float maximum;
};

} // namespace Sampler
