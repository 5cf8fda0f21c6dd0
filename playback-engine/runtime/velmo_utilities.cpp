/*
 * Implements stateless helpers for unit conversion, ring-buffer positions, binary searches, names,
 * MIDI values and stereo width. The two bound functions share one search and differ in the
 * predicate they pass. Rewinding a cursor is expressed as advancing it by the rest of the ring.
 * Sizes used as divisors must not be 0, as the ring and chunk functions don't check them.
 */
#include "runtime/velmo_utilities.h"

#include "velmo_tables.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <iterator>

namespace
{

/// Returns the index of the first element for which `lies_before` returns false, or `count` if there is none. Uses a
/// binary search, so the elements must be sorted.
template <typename Predicate>
uint32_t partition_point(const void* base, uint32_t count, uint32_t element_size, Predicate lies_before)
{
    uint32_t low = 0;
    while (count > 0)
    {
        // Elements before `low` lie before the result, and those from `low + count` on don't. Each
        // step keeps this true and shrinks `count`, so the loop ends.
        const uint32_t half = count / 2;
        if (lies_before(static_cast<const char*>(base) + size_t{low + half} * element_size))
        {
            low += half + 1;
            count -= half + 1;
        }
        else
            count = half;
    }
    return low;
}

} // namespace

bool velmo_is_power_of_two(int32_t number)
{
    return std::has_single_bit(static_cast<uint32_t>(number));
}

bool velmo_is_valid_name(const char* name)
{
    // The order matters: null is ruled out first, and `strnlen` proves that there is a terminator
    // before `strchr` relies on it.
    return name && name[0] != '\0' && strnlen(name, velmo_name_capacity) < velmo_name_capacity &&
           !std::strchr(name, '/');
}

double velmo_get_frames_per_beat(int denominator, double beats_per_minute, double sample_rate)
{
    // The tempo counts quarter notes. At 120 beats per minute and 48000 Hz, a quarter has 24000
    // frames, and a denominator of 8 halves this to 12000.
    return sample_rate * 60.0 / beats_per_minute * (4.0 / denominator);
}

double velmo_milliseconds_to_frames(double milliseconds, double sample_rate)
{
    return milliseconds <= 0.00001 || sample_rate < 1.0 ? 0.0 : milliseconds / 1000.0 * sample_rate;
}

double velmo_frames_to_milliseconds(uint32_t frames, double sample_rate)
{
    return sample_rate < 1.0 ? 0.0 : frames / sample_rate * 1000.0;
}

double velmo_decibels_to_linear(double decibels)
{
    // This is ln(10) / 20, so the result equals 10^(decibels / 20). For example, -20 dB gives 0.1.
    constexpr double nepers_per_decibel = 0.11512925464970228;
    return std::exp(decibels * nepers_per_decibel);
}

float velmo_millibel_to_linear(int32_t millibels)
{
    return static_cast<float>(velmo_decibels_to_linear(millibels / 100.0));
}

void velmo_get_necessary_reading(uint32_t amount, uint32_t chunk_size, uint32_t* chunk_count, uint32_t* remainder)
{
    velmo_store_if_not_null(chunk_count, amount / chunk_size);
    velmo_store_if_not_null(remainder, amount % chunk_size);
}

void velmo_get_chunks_to_read(uint32_t position, uint32_t count, uint32_t ring_size, uint32_t* first_part,
                              uint32_t* second_part)
{
    // `position` must not exceed `ring_size`, or the subtraction wraps. With position 7, count 4
    // and size 8, the parts are 1 and 3.
    const uint32_t before_end = std::min(count, ring_size - position);
    velmo_store_if_not_null(first_part, before_end);
    velmo_store_if_not_null(second_part, count - before_end);
}

uint32_t velmo_advance_cursor(uint32_t position, uint32_t count, uint32_t ring_size)
{
    // The sum is formed in 64 bits, because it could overflow 32 bits before the modulo.
    return static_cast<uint32_t>((uint64_t{position} + count) % ring_size);
}

uint32_t velmo_rewind_cursor(uint32_t position, uint32_t count, uint32_t ring_size)
{
    // Reduces the count first, so that the subtraction can't wrap. From position 5, going back 11
    // in a ring of 8 means going back 3, or forward 5: 10 % 8 = 2.
    return count == ring_size ? position : velmo_advance_cursor(position, ring_size - count % ring_size, ring_size);
}

uint32_t velmo_lower_bound(const void* key, const void* base, uint32_t count, uint32_t element_size,
                           velmo_comparison compare)
{
    return partition_point(base, count, element_size, [&](const void* element) { return compare(element, key) < 0; });
}

uint32_t velmo_upper_bound(const void* key, const void* base, uint32_t count, uint32_t element_size,
                           velmo_comparison compare)
{
    // The key comes first here, and equal elements count as lying before the result. For key 2 in
    // {1, 2, 2, 3}, the lower bound is 1 and the upper bound is 3.
    return partition_point(base, count, element_size, [&](const void* element) { return compare(key, element) >= 0; });
}

uint8_t velmo_get_default_midi_controller_value(uint8_t controller)
{
    static constexpr uint8_t values[] = {0, 64, 0, 0, 0, 0, 0, 127, 64, 0, 64, 127};
    return controller < std::size(values) ? values[controller] : 0;
}

uint16_t velmo_midi_convert_bytes_to_pitch_wheel(uint8_t msb, uint8_t lsb)
{
    // Drops the top bit of each byte, so 0xC0 and 0x81 give 64 * 128 + 1 = 8193.
    return static_cast<uint16_t>((msb & 0x7F) << 7 | (lsb & 0x7F));
}

void velmo_midi_convert_pitch_wheel_to_bytes(uint16_t value, uint8_t* msb, uint8_t* lsb)
{
    *msb = (value >> 7) & 0x7F;
    *lsb = value & 0x7F;
}

void velmo_change_stereo_width(float* samples, uint8_t channels, uint8_t left, uint8_t right, uint32_t frames,
                               double width)
{
    if (width == 1.0 || channels == 0)
        return;

    // From width 1 upwards, the two gains add up to 1, so a channel's own sample keeps its full
    // weight. Width 3 gives 0.25 and 0.75, which turns the pair (1, 0) into (1, -0.5).
    const double gain = 1.0 / std::max(width + 1.0, 2.0);
    const auto mid_gain = static_cast<float>(gain);
    const auto side_gain = static_cast<float>(gain * width);
    for (uint32_t frame = 0; frame < frames; ++frame, samples += channels)
    {
        // Both values are needed before the first write, because the samples are changed in place.
        const float mid = (samples[left] + samples[right]) * mid_gain;
        const float side = (samples[right] - samples[left]) * side_gain;
        samples[left] = mid - side;
        samples[right] = mid + side;
    }
}
