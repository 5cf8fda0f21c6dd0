// Converts the positions of the mixer's faders to decibels, and decibels to positions.

#pragma once

#include <algorithm>
#include <cmath>

namespace Sampler
{

/// All calculations use single precision. With double precision, 0 dB wouldn't be exactly 0 dB after a conversion to a
/// position and back.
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
/// Returns a value from 0 to 1. If `decibels` is NaN, returns 0.
inline float modelRangeToVisual(float decibels)
{
    return decibels > -180.0f ? std::min((decibels + 180.0f) / 192.0f, 1.0f) : 0.0f;
}

/// The fader positions from 0 to 1 correspond to -180 to 12 dB.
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
