// Converts the positions of faders to decibels.

#pragma once

namespace Sampler
{

/// Converts the sum of several fader values to dB. For example, a patch has three faders: those of its instrument, its
/// microphone position and its articulation. A positive sum is already in dB. Below 0, the level falls evenly: a sum of
/// -180 stands for -100 dB.
constexpr double getFaderDecibels(double sum)
{
    return sum > 0 ? sum : sum * 100 / 180;
}

} // namespace Sampler
