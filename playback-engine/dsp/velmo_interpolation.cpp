#include "dsp/velmo_interpolation.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace
{

constexpr int taps = velmo_interpolation_taps;
constexpr int taps_before = velmo_interpolation_frames_before;

// The weights of the filter are stored in a table. The upper bits of the fraction of a position select a row of this
// table. The lower bits are used to interpolate between this row and the next.
constexpr int row_bits = 6;
constexpr int row_count = 1 << row_bits;
constexpr int remainder_bits = velmo_position_fraction_bits - row_bits;
constexpr uint32_t remainder_mask = (1u << remainder_bits) - 1;

/// The shape parameter of the Kaiser window. With this value, the errors are at least 70 dB quieter than the tone, for
/// tones up to 15 kHz at a sample rate of 44100 Hz.
constexpr double window_shape = 8.0;

/// Each weight is stored once for each channel, so that a row can be multiplied directly with interleaved samples.
template <int Channels>
struct alignas(64) kernel_row
{
    float weights[taps * Channels];
    float slopes[taps * Channels];
};

template <int Channels>
using kernel_table = std::array<kernel_row<Channels>, row_count>;

double bessel_i0(double x)
{
    double term = 1.0;
    double sum = 1.0;
    for (int k = 1; k < 30; ++k)
    {
        term *= x * x / (4.0 * k * k);
        sum += term;
    }
    return sum;
}

double windowed_sinc(double distance)
{
    if (distance == std::round(distance))
        return distance == 0.0 ? bessel_i0(window_shape) : 0.0;
    const double angle = std::numbers::pi * distance;
    const double reach = distance / (taps / 2);
    return std::sin(angle) / angle * bessel_i0(window_shape * std::sqrt(1.0 - reach * reach));
}

/// Returns the weights for one row of the table. Their sum is 1, so that the filter doesn't change a constant signal.
std::array<double, taps> weights_of_row(int row)
{
    std::array<double, taps> weights;
    double sum = 0.0;
    for (int tap = 0; tap < taps; ++tap)
    {
        weights[tap] = windowed_sinc(tap - taps_before - static_cast<double>(row) / row_count);
        sum += weights[tap];
    }
    for (double& weight : weights)
        weight /= sum;
    return weights;
}

template <int Channels>
kernel_table<Channels> make_table()
{
    kernel_table<Channels> table;
    for (int row = 0; row < row_count; ++row)
    {
        const auto here = weights_of_row(row);
        const auto next = weights_of_row(row + 1);
        for (int index = 0; index < taps * Channels; ++index)
        {
            const int tap = index / Channels;
            table[row].weights[index] = static_cast<float>(here[tap]);
            table[row].slopes[index] = static_cast<float>((next[tap] - here[tap]) / (1 << remainder_bits));
        }
    }
    return table;
}

/// Calculated when the program is loaded, so that the first note isn't delayed.
template <int Channels>
const kernel_table<Channels> kernel = make_table<Channels>();

template <int Channels>
const kernel_row<Channels>& row_at(uint64_t position)
{
    return kernel<Channels>[static_cast<uint32_t>(position) >> remainder_bits];
}

int32_t remainder_at(uint64_t position)
{
    return static_cast<int32_t>(position & remainder_mask);
}

const float* first_tap_at(const float* input, int channels, uint64_t position)
{
    return input + (int64_t{velmo_position_whole_frames(position)} - taps_before) * channels;
}

/// The number of channels is a template parameter, so that the compiler can use vector instructions for the loops.
template <int Channels>
void interpolate_fixed(const float* input, uint64_t position, uint64_t step, float* output, uint32_t frames)
{
    constexpr int lanes = 4;
    for (uint32_t frame = 0; frame < frames; ++frame, position += step)
    {
        const kernel_row<Channels>& row = row_at<Channels>(position);
        const auto remainder = static_cast<float>(remainder_at(position));
        const float* samples = first_tap_at(input, Channels, position);
        float sums[lanes] = {};
        for (int first = 0; first < taps * Channels; first += lanes)
            for (int lane = 0; lane < lanes; ++lane)
                sums[lane] +=
                    samples[first + lane] * (row.weights[first + lane] + remainder * row.slopes[first + lane]);

        if constexpr (Channels == 1)
            *output++ = (sums[0] + sums[2]) + (sums[1] + sums[3]);
        else
        {
            *output++ = sums[0] + sums[2];
            *output++ = sums[1] + sums[3];
        }
    }
}

void interpolate_any(const float* input, int channels, uint64_t position, uint64_t step, float* output, uint32_t frames)
{
    for (uint32_t frame = 0; frame < frames; ++frame, position += step, output += channels)
    {
        const kernel_row<1>& row = row_at<1>(position);
        const auto remainder = static_cast<float>(remainder_at(position));
        const float* samples = first_tap_at(input, channels, position);
        float weights[taps];
        for (int tap = 0; tap < taps; ++tap)
            weights[tap] = row.weights[tap] + remainder * row.slopes[tap];
        for (int channel = 0; channel < channels; ++channel)
        {
            float sum = 0.0f;
            for (int tap = 0; tap < taps; ++tap)
                sum += samples[tap * channels + channel] * weights[tap];
            output[channel] = sum;
        }
    }
}

#if defined(__x86_64__)

/// Returns eight partial sums, which add up to one output frame. For stereo, they alternate between left and right.
template <int Channels>
[[gnu::target("avx2,fma")]] inline __m256 partial_sums(const float* input, uint64_t position)
{
    const kernel_row<Channels>& row = row_at<Channels>(position);
    const __m256 remainder = _mm256_cvtepi32_ps(_mm256_set1_epi32(remainder_at(position)));
    const float* samples = first_tap_at(input, Channels, position);

    const auto weights = [&](int first) __attribute__((target("avx2,fma")))
    {
        return _mm256_fmadd_ps(remainder, _mm256_load_ps(row.slopes + first), _mm256_load_ps(row.weights + first));
    };
    __m256 sums = _mm256_mul_ps(weights(0), _mm256_loadu_ps(samples));
    for (int first = 8; first < taps * Channels; first += 8)
        sums = _mm256_fmadd_ps(weights(first), _mm256_loadu_ps(samples + first), sums);
    return sums;
}

/// Adds up the eight partial sums of each frame in pairs, so that four are left. Each half of the result contains two
/// sums of the first frame, and then two sums of the second frame.
[[gnu::target("avx2,fma")]] inline __m256 fold(__m256 first, __m256 second)
{
    return _mm256_add_ps(_mm256_shuffle_ps(first, second, 0x44), _mm256_shuffle_ps(first, second, 0xEE));
}

[[gnu::target("avx2,fma")]] inline __m128 add_halves(__m256 sums)
{
    return _mm_add_ps(_mm256_castps256_ps128(sums), _mm256_extractf128_ps(sums, 1));
}

template <int Channels>
[[gnu::target("avx2,fma"), gnu::always_inline]] inline void interpolate_four(const float* input, uint64_t position,
                                                                             uint64_t step, float* output)
{
    const __m256 front = fold(partial_sums<Channels>(input, position), partial_sums<Channels>(input, position + step));
    const __m256 back =
        fold(partial_sums<Channels>(input, position + 2 * step), partial_sums<Channels>(input, position + 3 * step));
    if constexpr (Channels == 1)
        _mm_storeu_ps(output, add_halves(_mm256_hadd_ps(front, back)));
    else
    {
        _mm_storeu_ps(output, add_halves(front));
        _mm_storeu_ps(output + 4, add_halves(back));
    }
}

template <int Channels>
[[gnu::target("avx2,fma")]] void interpolate_wide(const float* input, uint64_t position, uint64_t step, float* output,
                                                  uint32_t frames)
{
    for (; frames >= 4; frames -= 4, position += 4 * step, output += 4 * Channels)
        interpolate_four<Channels>(input, position, step, output);

    // Calculate the last frames with the same function as the others, so that all additions have the same order.
    // Otherwise, rounding errors would make the result depend on the block size.
    for (; frames > 0; --frames, position += step, output += Channels)
    {
        float repeated[4 * Channels];
        interpolate_four<Channels>(input, position, 0, repeated);
        std::copy_n(repeated, Channels, output);
    }
}

#endif

} // namespace

void velmo_interpolate(const float* input, uint8_t channels, uint64_t position, uint64_t step, float* output,
                       uint32_t frames)
{
    if (step == velmo_position_one && position % velmo_position_one == 0)
    {
        std::copy_n(input + size_t{velmo_position_whole_frames(position)} * channels, size_t{frames} * channels,
                    output);
        return;
    }
#if defined(__x86_64__)
    if ((channels == 1 || channels == 2) && __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma"))
    {
        (channels == 1 ? interpolate_wide<1> : interpolate_wide<2>)(input, position, step, output, frames);
        return;
    }
#endif
    velmo_interpolate_portable(input, channels, position, step, output, frames);
}

void velmo_interpolate_portable(const float* input, uint8_t channels, uint64_t position, uint64_t step, float* output,
                                uint32_t frames)
{
    if (channels == 1)
        interpolate_fixed<1>(input, position, step, output, frames);
    else if (channels == 2)
        interpolate_fixed<2>(input, position, step, output, frames);
    else
        interpolate_any(input, channels, position, step, output, frames);
}
