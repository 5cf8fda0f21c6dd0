// How the strips' faders and meters relate to decibels.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

/// Single precision throughout: only so does the way there and back give exactly 0 dB.
namespace VolumeMapping
{

inline float logToDec(float position)
{
    return std::pow(position, 0.18393973f);
}
inline float decToLog(float share)
{
    return std::pow(share, 5.4365635f);
}
inline float visualRangeToModel(float share)
{
    return 192.0f * share - 180.0f;
}
/// From 0 to 1, and 0 for what is no number.
inline float modelRangeToVisual(float decibels)
{
    return decibels > -180.0f ? std::min((decibels + 180.0f) / 192.0f, 1.0f) : 0.0f;
}

/// A fader's 0 to 1 are -180 to +12 dB.
inline float toDecibels(double position)
{
    return visualRangeToModel(logToDec(static_cast<float>(position)));
}
inline double toPosition(float decibels)
{
    return decToLog(modelRangeToVisual(decibels));
}

} // namespace VolumeMapping

/// Turns an amplitude envelope into the levels that a meter shows, one at each refresh.
class LevelSmoother
{
public:
    static constexpr float meterBottom = -90.0f;

    /// A new level is reached after so many refreshes, or with 0 at once. Silence counts as `lowestLevel`.
    explicit LevelSmoother(int steps = 3, float lowestLevel = meterBottom) : lowest(lowestLevel) { level.reset(steps); }

    float getNext(double envelope)
    {
        // Steps by a factor can neither reach 0 nor cross it.
        level.setTargetValue(std::min(juce::Decibels::gainToDecibels(static_cast<float>(envelope), lowest), -0.001f));
        return level.getNextValue();
    }

private:
    float lowest;
    juce::SmoothedValue<float, juce::ValueSmoothingTypes::Multiplicative> level{meterBottom};
};

} // namespace Sampler
