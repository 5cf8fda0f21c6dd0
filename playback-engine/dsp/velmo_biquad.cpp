#include "dsp/velmo_biquad.h"

#include "runtime/velmo_utilities.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{

/// The poles of a filter, in the form that the "Audio EQ Cookbook" uses. `alpha` depends on the bandwidth.
struct poles
{
    double cosine;
    double alpha;
};

double angle_of(double frequency, double sample_rate)
{
    return 2.0 * std::numbers::pi * std::clamp(frequency, 1.0, 0.499 * sample_rate) / sample_rate;
}

poles poles_of(double frequency, double q, double sample_rate)
{
    const double angle = angle_of(frequency, sample_rate);
    return {std::cos(angle), std::sin(angle) / (2.0 * q)};
}

velmo_biquad_coefficients section_of(poles place, double b0, double b1, double b2)
{
    const double a0 = 1.0 + place.alpha;
    return {b0 / a0, b1 / a0, b2 / a0, -2.0 * place.cosine / a0, (1.0 - place.alpha) / a0};
}

/// Returns 0 if the state is extremely small, because many processors calculate very slowly with denormal numbers. Also
/// returns 0 if the state is infinite or NaN, so that a single damaged sample doesn't make the filter unusable forever.
double sanitize_state(double state)
{
    return std::abs(state) < 1e-60 || !std::isfinite(state) ? 0.0 : state;
}

/// Processes several channels in one loop. This is faster, because the processor can work on one channel while it waits
/// for the previous result of another.
template <int Lanes>
void process_lanes(const velmo_biquad_coefficients c, velmo_biquad_state* states, size_t stride, const float* input,
                   float* output, uint32_t frames)
{
    velmo_biquad_state lanes[Lanes];
    std::copy_n(states, Lanes, lanes);
    for (size_t first = 0; first < frames * stride; first += stride)
    {
        for (int lane = 0; lane < Lanes; ++lane)
        {
            const double x = input[first + lane];
            const double y = c.b0 * x + lanes[lane].z1;
            lanes[lane] = {c.b1 * x + lanes[lane].z2 - c.a1 * y, c.b2 * x - c.a2 * y};
            output[first + lane] = static_cast<float>(y);
        }
    }
    for (int lane = 0; lane < Lanes; ++lane)
        states[lane] = {sanitize_state(lanes[lane].z1), sanitize_state(lanes[lane].z2)};
}

} // namespace

velmo_biquad_coefficients velmo_biquad_low_pass(double frequency, double q, double sample_rate)
{
    const poles place = poles_of(frequency, q, sample_rate);
    const double outer = (1.0 - place.cosine) / 2.0;
    return section_of(place, outer, 2.0 * outer, outer);
}

velmo_biquad_coefficients velmo_biquad_high_pass(double frequency, double q, double sample_rate)
{
    const poles place = poles_of(frequency, q, sample_rate);
    const double outer = (1.0 + place.cosine) / 2.0;
    return section_of(place, outer, -2.0 * outer, outer);
}

velmo_biquad_coefficients velmo_biquad_band_pass(double frequency, double q, double sample_rate)
{
    const poles place = poles_of(frequency, q, sample_rate);
    return section_of(place, place.alpha, 0.0, -place.alpha);
}

velmo_biquad_coefficients velmo_biquad_band_reject(double frequency, double q, double sample_rate)
{
    const poles place = poles_of(frequency, q, sample_rate);
    return section_of(place, 1.0, -2.0 * place.cosine, 1.0);
}

velmo_biquad_coefficients velmo_biquad_peak(double frequency, double decibels, double octaves, double sample_rate)
{
    // Limit `width`. Near half the sample rate, it would become infinitely large, and the filter would become unstable.
    constexpr double widest = 5.0;
    const double angle = angle_of(frequency, sample_rate);
    const double width = std::min(std::numbers::ln2 / 2.0 * octaves * angle / std::sin(angle), widest);
    const double alpha = std::sin(angle) * std::sinh(width);
    const double root_gain = velmo_decibels_to_linear(decibels / 2.0);
    const poles place{std::cos(angle), alpha / root_gain};
    return section_of(place, 1.0 + alpha * root_gain, -2.0 * place.cosine, 1.0 - alpha * root_gain);
}

void velmo_biquad_process(const velmo_biquad_coefficients* coefficients, velmo_biquad_state* states, uint8_t channels,
                          const float* input, float* output, uint32_t frames)
{
    int channel = 0;
    for (; channel + 2 <= channels; channel += 2)
        process_lanes<2>(*coefficients, states + channel, channels, input + channel, output + channel, frames);
    if (channel < channels)
        process_lanes<1>(*coefficients, states + channel, channels, input + channel, output + channel, frames);
}
