// Turns readings into the levels that a meter shows, one at each refresh.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

class LevelSmoother
{
public:
    static constexpr float meterBottom = -90.0f;

    /// A new level is reached after so many refreshes, or with 0 at once. Silence counts as `lowestLevel`.
    explicit LevelSmoother(int steps = 3, float lowestLevel = meterBottom) : lowest(lowestLevel) { level.reset(steps); }

    /// For an amplitude envelope.
    float getNext(double envelope)
    {
        return getNextForDecibels(juce::Decibels::gainToDecibels(static_cast<float>(envelope), lowest));
    }

    float getNextForDecibels(float decibels)
    {
        // Steps by a factor can neither reach 0 nor cross it.
        level.setTargetValue(decibels > lowest ? std::min(decibels, -0.001f) : lowest);
        return level.getNextValue();
    }

private:
    float lowest;
    juce::SmoothedValue<float, juce::ValueSmoothingTypes::Multiplicative> level{meterBottom};
};

} // namespace Sampler
