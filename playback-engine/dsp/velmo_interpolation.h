// Calculates frames at positions between the frames of a sample. Each voice uses this to play its sample at another
// pitch.
//
// The interpolation is a windowed sinc with sixteen points. Each output frame only depends on its own position, so the
// result doesn't depend on the length of the blocks. At a whole position, the result is exactly the input frame, so
// there is no delay.
#pragma once

#include <cstdint>

/// Positions and steps are numbers of frames in fixed point, with this many bits after the point.
constexpr int velmo_position_fraction_bits = 32;
constexpr uint64_t velmo_position_one = uint64_t{1} << velmo_position_fraction_bits;

/// To calculate a frame at position p, the input frames from floor(p) - 7 to floor(p) + 8 are read.
constexpr uint32_t velmo_interpolation_frames_before = 7;
constexpr uint32_t velmo_interpolation_frames_after = 8;
constexpr uint32_t velmo_interpolation_taps = velmo_interpolation_frames_before + 1 + velmo_interpolation_frames_after;

/// `frames` must be at least 0 and less than 2^31.
constexpr uint64_t velmo_position_from_frames(double frames)
{
    return static_cast<uint64_t>(frames * static_cast<double>(velmo_position_one) + 0.5);
}

constexpr uint32_t velmo_position_whole_frames(uint64_t position)
{
    return static_cast<uint32_t>(position >> velmo_position_fraction_bits);
}

/// Writes `frames` frames. Frame i is the input at `position + i * step`. `input` points to the frame at position 0,
/// but up to seven frames before it and eight frames after the last position are also read. Input and output mustn't
/// overlap. One and two channels are the fastest.
/// Called on the audio thread. Doesn't lock, allocate or access files.
void velmo_interpolate(const float* input, uint8_t channels, uint64_t position, uint64_t step, float* output,
                       uint32_t frames);

/// Does the same as velmo_interpolate on any processor. velmo_interpolate calls this if the processor has no AVX2 and
/// FMA instructions, or if there are more than two channels.
void velmo_interpolate_portable(const float* input, uint8_t channels, uint64_t position, uint64_t step, float* output,
                                uint32_t frames);
