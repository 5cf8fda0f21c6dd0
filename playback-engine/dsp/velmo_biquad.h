// Second-order filters. All functions can be called on the audio thread.
#pragma once

#include <cstdint>

/// The coefficients are normalised, so a0 is always 1.
struct velmo_biquad_coefficients
{
    double b0, b1, b2, a1, a2;
};

/// The state of the filter for one channel. To reset the filter, fill the state with zeros.
struct velmo_biquad_state
{
    double z1, z2;
};

// Frequencies are in Hz, and are limited to the range from 1 Hz to almost half the sample rate. `q` and `octaves` must
// be greater than 0.
velmo_biquad_coefficients velmo_biquad_low_pass(double frequency, double q, double sample_rate);
velmo_biquad_coefficients velmo_biquad_high_pass(double frequency, double q, double sample_rate);
velmo_biquad_coefficients velmo_biquad_band_pass(double frequency, double q, double sample_rate);
velmo_biquad_coefficients velmo_biquad_band_reject(double frequency, double q, double sample_rate);

/// Raises or lowers the level around `frequency`. `octaves` is the distance between the two frequencies at which the
/// gain is half of `decibels`.
velmo_biquad_coefficients velmo_biquad_peak(double frequency, double decibels, double octaves, double sample_rate);

/// Filters interleaved frames. `states` contains one state for each channel. `output` may be the same as `input`.
void velmo_biquad_process(const velmo_biquad_coefficients* coefficients, velmo_biquad_state* states, uint8_t channels,
                          const float* input, float* output, uint32_t frames);
