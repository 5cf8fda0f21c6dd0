// How loud faders play.

#pragma once

namespace Sampler
{

/// For the sum of an instrument's, a position's and an articulation's fader. Above 0 it is in dB; below, the faders'
/// 180 steps lead to -100 dB.
constexpr double getFaderDecibels(double sum)
{
    return sum > 0 ? sum : sum * 100 / 180;
}

} // namespace Sampler
