#include "sfz/velmo_sfz_filter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{

/// The output of the filter is a mix of three signals. These are their gains.
struct filter_mix
{
    float input;
    float band;
    float low;
};

filter_mix get_mix(const velmo_sfz_filter& filter)
{
    switch (filter.type)
    {
    case velmo_sfz_fil_type_hpf_1p: return {1, 0, -1};
    case velmo_sfz_fil_type_hpf_2p: return {1, -filter.damping, -1};
    case velmo_sfz_fil_type_bpf_2p: return {0, filter.damping, 0};
    case velmo_sfz_fil_type_brf_2p: return {1, -filter.damping, 0};
    default: return {0, 0, 1};
    }
}

void process_one_pole(velmo_sfz_filter* filter, float* stereo, uint32_t frames)
{
    const filter_mix mix = get_mix(*filter);
    const float share = filter->gain / (1 + filter->gain);
    auto state = filter->low_state;
    for (float* frame = stereo; frame != stereo + 2 * frames; frame += 2)
        for (int side = 0; side < 2; ++side)
        {
            const float change = share * (frame[side] - state[side]);
            frame[side] = mix.input * frame[side] + mix.low * (state[side] + change);
            state[side] += 2 * change;
        }
    filter->low_state = state;
}

void process_two_poles(velmo_sfz_filter* filter, float* stereo, uint32_t frames)
{
    const filter_mix mix = get_mix(*filter);
    const float gain = filter->gain;
    const float to_band = 2 * gain / (1 + gain * (gain + filter->damping));
    const float to_low = gain * to_band;
    const float band_loss = (gain + filter->damping) * to_band;
    auto band_state = filter->band_state;
    auto low_state = filter->low_state;
    for (float* frame = stereo; frame != stereo + 2 * frames; frame += 2)
        for (int side = 0; side < 2; ++side)
        {
            // The next frame needs the new states of the filter. So calculate their changes first: the processor can
            // then begin the next frame while it still calculates the output of this one.
            const float input = frame[side];
            const float band_change = (to_band * input - band_loss * band_state[side]) - to_band * low_state[side];
            const float low_change = (to_low * input + to_band * band_state[side]) - to_low * low_state[side];
            frame[side] = mix.input * input + mix.band * (band_state[side] + band_change / 2) +
                          mix.low * (low_state[side] + low_change / 2);
            band_state[side] += band_change;
            low_state[side] += low_change;
        }
    filter->band_state = band_state;
    filter->low_state = low_state;
}

} // namespace

void velmo_sfz_filter_initialize(velmo_sfz_filter* filter, velmo_sfz_fil_type type, double resonance)
{
    // `resonance` is the peak of the filter in dB. To find Q, solve the formula for the peak of a two-pole low pass:
    // peak = Q / sqrt(1 - 1 / 4Q^2).
    const double peak_squared = std::pow(10.0, std::max(resonance, 0.0) / 10);
    const double q_squared = (peak_squared + std::sqrt(peak_squared * (peak_squared - 1))) / 2;
    *filter = {.type = type, .damping = static_cast<float>(1 / std::sqrt(q_squared))};
}

void velmo_sfz_filter_set_cutoff(velmo_sfz_filter* filter, double frequency, double sample_rate)
{
    const double kept = std::clamp(frequency, 1.0, 0.49 * sample_rate);
    filter->gain = std::tan(static_cast<float>(std::numbers::pi * kept / sample_rate));
}

void velmo_sfz_filter_process(velmo_sfz_filter* filter, float* stereo, uint32_t frames)
{
    if (filter->type == velmo_sfz_fil_type_lpf_1p || filter->type == velmo_sfz_fil_type_hpf_1p)
        process_one_pole(filter, stereo, frames);
    else
        process_two_poles(filter, stereo, frames);
}
