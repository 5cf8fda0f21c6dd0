#include "sfz/velmo_sfz_patch_output.h"

#include "dsp/velmo_wide_loop.h"

#include <bit>

namespace
{

constexpr double glide_seconds = 0.01;

// The time constant with which the meter of a patch falls. It is long enough to keep the meter steady between the peaks
// of a bass note, even if blocks are short.
constexpr double meter_fall_seconds = 0.05;
constexpr float meter_floor = 1e-7f;

} // namespace

velmo_sfz_stereo_gain velmo_sfz_balance(double pan)
{
    const auto side = static_cast<float>(std::clamp(pan / 100.0, -1.0, 1.0));
    return {std::min(1.0f, 1.0f - side), std::min(1.0f, 1.0f + side)};
}

void velmo_sfz_patch_output_start(velmo_sfz_patch_output* output, velmo_sfz_stereo_gain gain)
{
    *output = {.gains = {velmo_sfz_make_constant_ramp(gain[0]), velmo_sfz_make_constant_ramp(gain[1])}};
}

void velmo_sfz_patch_output_glide_to(velmo_sfz_patch_output* output, velmo_sfz_stereo_gain gain, int64_t now,
                                     double sample_rate)
{
    const int64_t frames = velmo_sfz_frames_from_seconds(glide_seconds, sample_rate);
    velmo_sfz_ramp_move(&output->gains[0], now, gain[0], frames);
    velmo_sfz_ramp_move(&output->gains[1], now, gain[1], frames);
}

bool velmo_sfz_patch_output_apply(velmo_sfz_patch_output* output, float* stereo, uint32_t frames, int64_t now,
                                  double sample_rate)
{
    const auto [left, right] = output->gains;
    const auto gliding = static_cast<uint32_t>(std::clamp<int64_t>(std::max(left.end, right.end) - now, 0, frames));
    for (size_t frame = 0; frame < gliding; ++frame)
    {
        stereo[2 * frame] *= velmo_sfz_ramp_value(left, now + static_cast<int64_t>(frame));
        stereo[2 * frame + 1] *= velmo_sfz_ramp_value(right, now + static_cast<int64_t>(frame));
    }
    for (size_t frame = gliding; frame < frames; ++frame)
    {
        stereo[2 * frame] *= left.to;
        stereo[2 * frame + 1] *= right.to;
    }

    const bool silenced = gliding == 0 && left.to == 0 && right.to == 0;
    const float kept = silenced ? 0 : std::exp(static_cast<float>(frames / (-meter_fall_seconds * sample_rate)));
    const float peak = velmo_sfz_peak(stereo, 2 * frames);
    const float level = std::max(output->meter_level * kept, peak);
    output->meter_level = level < meter_floor ? 0 : level;
    return peak > 0;
}

void velmo_sfz_add_stereo(const float* stereo, uint32_t frames, float* destination, uint8_t channels)
{
    if (channels == 2)
        for (size_t sample = 0; sample < size_t{2} * frames; ++sample)
            destination[sample] += stereo[sample];
    else if (channels == 1)
        for (size_t frame = 0; frame < frames; ++frame)
            destination[frame] += 0.5f * (stereo[2 * frame] + stereo[2 * frame + 1]);
    else
        for (size_t frame = 0; frame < frames; ++frame)
        {
            destination[frame * channels] += stereo[2 * frame];
            destination[frame * channels + 1] += stereo[2 * frame + 1];
        }
}

float velmo_sfz_peak(const float* samples, uint32_t count)
{
    // Positive floats have the same order as the integers with the same bits. So search for the largest integer: the
    // compiler can vectorise this, but not the same search for floats.
    const auto find_largest = [=]
    {
        int32_t largest = 0;
        for (uint32_t sample = 0; sample < count; ++sample)
            largest = std::max(largest, std::bit_cast<int32_t>(samples[sample]) & INT32_MAX);
        return largest;
    };
    return std::bit_cast<float>(velmo_run_with_simd(find_largest));
}
