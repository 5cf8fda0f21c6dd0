// Reads interleaved frames at fractional positions: the inner loop of every voice.
//
// A sixteen-point windowed sinc. Each output frame depends on its own position only, so the result is the same to the
// bit however a stretch is cut into calls. A whole position gives that very frame: there is no delay.
#pragma once

#include <cstdint>

/// Positions and steps count frames in fixed point, with this many bits of fraction.
constexpr int velmo_position_fraction_bits = 32;
constexpr uint64_t velmo_position_one = uint64_t{1} << velmo_position_fraction_bits;

/// Position p reads the frames floor(p) - before to floor(p) + after.
constexpr uint32_t velmo_interpolation_frames_before = 7;
constexpr uint32_t velmo_interpolation_frames_after = 8;
constexpr uint32_t velmo_interpolation_taps = velmo_interpolation_frames_before + 1 + velmo_interpolation_frames_after;

/// `frames` is at least 0 and below 2^31.
constexpr uint64_t velmo_position_from_frames(double frames)
{
    return static_cast<uint64_t>(frames * static_cast<double>(velmo_position_one) + 0.5);
}

constexpr uint32_t velmo_position_whole_frames(uint64_t position)
{
    return static_cast<uint32_t>(position >> velmo_position_fraction_bits);
}

/// Writes `frames` frames, frame i being the input at `position + i * step`. `input` points at the frame of position
/// 0; the frames around every position must be readable (so up to seven in front of `input`), and no others are read.
/// Input and output do not overlap. One and two channels are the fast cases.
/// Audio thread: no locks, no allocation, no files.
void velmo_interpolate(const float* input, uint8_t channels, uint64_t position, uint64_t step, float* output,
                       uint32_t frames);

/// The same without the processor's wide instructions; velmo_interpolate falls back on it.
void velmo_interpolate_portable(const float* input, uint8_t channels, uint64_t position, uint64_t step, float* output,
                                uint32_t frames);
