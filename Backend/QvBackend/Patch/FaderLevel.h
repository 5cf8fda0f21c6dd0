// Converts the positions of faders to decibels.

#pragma once

namespace Sampler
{

/// Returns the combined level of three faders in dB. `sum` is the sum of their values: those of the instrument, the
/// microphone position and the articulation. A positive sum is the level itself. Negative sums go down to -180, which
/// stands for -100 dB.
constexpr double getFaderDecibels(double sum)
{
    return sum > 0 ? sum : sum * 100 / 180;
}

} // namespace Sampler
