// How the strips' faders relate to decibels.

#pragma once

#include <algorithm>
#include <cmath>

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

} // namespace Sampler
