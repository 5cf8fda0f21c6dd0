// Lets a level meter move to each new level in several steps, because a meter that jumps is hard to read.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

class LevelSmoother
{
public:
    static constexpr float meterBottom = -90.0f;

    /// The meter reaches a new level after `steps` refreshes, or at once if `steps` is 0. Levels below `lowestLevel`
    /// count as `lowestLevel`.
    explicit LevelSmoother(int steps = 3, float lowestLevel = meterBottom) : lowest(lowestLevel) { level.reset(steps); }

    /// Returns the level in decibels that the meter shows next. Call this at each refresh with the current amplitude,
    /// where 1 means 0 dB.
    float getNext(double envelope)
    {
        return getNextForDecibels(juce::Decibels::gainToDecibels(static_cast<float>(envelope), lowest));
    }

    float getNextForDecibels(float decibels)
    {
        // The smoothing multiplies the level by a constant factor at each step, so it can't get from a negative level
        // to 0 or above. Limit the new level to a value just below 0.
        level.setTargetValue(decibels > lowest ? std::min(decibels, -0.001f) : lowest);
        return level.getNextValue();
    }

private:
    float lowest;
    juce::SmoothedValue<float, juce::ValueSmoothingTypes::Multiplicative> level{meterBottom};
};

} // namespace Sampler
