// For tests: measures properties of an audio signal with one channel.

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

/// Returns the index of the first sample whose absolute value is above the threshold.
std::optional<std::size_t> onset(Signal signal, double threshold = 0.0);

/// Returns the frequency of a single tone. Returns 0 if the signal has fewer than two rising zero crossings.
double pitch(Signal signal, double sampleRate);

/// Returns the amplitude of the sine with this frequency. Other tones in the signal don't matter.
double amplitudeAt(Signal signal, double frequency, double sampleRate);

/// Returns the largest difference between two neighbouring samples. For a sine, this is 2 * pi * amplitude * frequency
/// / sampleRate. If the result is much higher, there is a click.
double largestStep(Signal signal);

/// Returns the largest difference between two samples at the same position. Returns infinity if the signals have
/// different lengths.
double largestDifference(Signal a, Signal b);

} // namespace test
