/*
 * Computes levels, pitch and differences from samples that it only reads. The functions keep no
 * state. peak() and largestDifference() collect their maximum with larger(), so a NaN survives,
 * and largestStep() inherits this by comparing the signal with itself, shifted by one sample.
 */
#include "Measure.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

namespace test
{
namespace
{

/// If one of the values is NaN, returns NaN. std::max could lose it, and the test wouldn't notice the error.
double larger(double a, double b)
{
    // A comparison with NaN is false, so a NaN in `b` is returned without its own check.
    return std::isnan(a) || a > b ? a : b;
}

} // namespace

double peak(Signal signal)
{
    double result = 0;
    for (const float sample : signal)
        result = larger(result, std::abs(sample));
    return result;
}

double rms(Signal signal)
{
    double sum = 0;
    for (const double sample : signal)
        sum += sample * sample;
    return signal.empty() ? 0 : std::sqrt(sum / signal.size());
}

double decibels(double amplitudeRatio)
{
    return 20 * std::log10(amplitudeRatio);
}

double cents(double frequency, double reference)
{
    return 1200 * std::log2(frequency / reference);
}

std::optional<std::size_t> onset(Signal signal, double threshold)
{
    const auto found = std::ranges::find_if(signal, [&](float sample) { return std::abs(sample) > threshold; });
    if (found == signal.end())
        return std::nullopt;
    return found - signal.begin();
}

double pitch(Signal signal, double sampleRate)
{
    std::vector<double> crossings;
    // Interpolates between the two samples. With -0.1 at index 4 and 0.3 at index 5, the crossing
    // is at 5 - 0.3 / 0.4 = 4.25.
    for (std::size_t i = 1; i < signal.size(); ++i)
        if (signal[i - 1] < 0 && signal[i] >= 0)
            crossings.push_back(i - static_cast<double>(signal[i]) / (signal[i] - signal[i - 1]));
    if (crossings.size() < 2)
        return 0;
    // Crossings at 10, 110 and 210 enclose two periods, so at 44100 Hz the result is 44100 * 2 /
    // 200 = 441.
    return sampleRate * (crossings.size() - 1) / (crossings.back() - crossings.front());
}

double amplitudeAt(Signal signal, double frequency, double sampleRate)
{
    constexpr double turn = 2 * std::numbers::pi;
    std::complex<double> sum;
    for (std::size_t i = 0; i < signal.size(); ++i)
    {
        // The window fades out both ends, so that other tones leak less into the result. Its mean
        // is 1, so it doesn't change the level.
        const double hann = 1 - std::cos(turn * (i + 0.5) / signal.size());
        sum += hann * signal[i] * std::polar(1.0, turn * frequency * i / sampleRate);
    }
    return signal.empty() ? 0 : 2 * std::abs(sum) / signal.size();
}

double largestStep(Signal signal)
{
    // The check for an empty signal keeps size() - 1 from wrapping around.
    return signal.empty() ? 0 : largestDifference(signal.first(signal.size() - 1), signal.subspan(1));
}

double largestDifference(Signal a, Signal b)
{
    if (a.size() != b.size())
        return INFINITY;
    double result = 0;
    for (std::size_t i = 0; i < a.size(); ++i)
        result = larger(result, std::abs(a[i] - b[i]));
    return result;
}

} // namespace test
