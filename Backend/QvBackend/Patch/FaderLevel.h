// Converts the positions of faders to decibels.

#pragma once

namespace Sampler
{

/// `sum` is the sum of three faders: the one of the instrument, the one of the microphone position, and the one of the
/// articulation. Positive values are decibels. Negative values go down to -180, which stands for -100 dB.
constexpr double getFaderDecibels(double sum)
{
    return sum > 0 ? sum : sum * 100 / 180;
}

} // namespace Sampler
