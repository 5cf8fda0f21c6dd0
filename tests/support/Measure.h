// Measurements of one channel of audio.

#pragma once

#include <optional>
#include <span>

namespace test
{

using Signal = std::span<const float>;

double peak(Signal signal);
double rms(Signal signal);
double decibels(double amplitudeRatio);
double cents(double frequency, double reference);

/// The first sample whose magnitude is above the threshold.
std::optional<std::size_t> onset(Signal signal, double threshold = 0.0);

/// The frequency of a single tone, from its rising zero crossings; 0 when there are fewer than two.
double pitch(Signal signal, double sampleRate);

/// The amplitude of the sine of that frequency, whatever else sounds beside it.
double amplitudeAt(Signal signal, double frequency, double sampleRate);

/// The largest difference between neighbouring samples. A sine's is amplitude * 2 pi * frequency / rate; a click is
/// anything well above that.
double largestStep(Signal signal);

/// The largest difference between two signals; infinite when their lengths differ.
double largestDifference(Signal a, Signal b);

} // namespace test
