// Second-order filter sections. All functions are fit for the audio thread.
#pragma once

#include <cstdint>

/// Normalised so that a0 is 1.
struct velmo_biquad_coefficients
{
    double b0, b1, b2, a1, a2;
};

/// The memory of one channel; zeroed, it is at rest.
struct velmo_biquad_state
{
    double z1, z2;
};

// Frequencies are in Hz and are kept between 1 Hz and just below half the rate; `q` and `octaves` are above 0.
velmo_biquad_coefficients velmo_biquad_low_pass(double frequency, double q, double sample_rate);
velmo_biquad_coefficients velmo_biquad_high_pass(double frequency, double q, double sample_rate);
velmo_biquad_coefficients velmo_biquad_band_pass(double frequency, double q, double sample_rate);
velmo_biquad_coefficients velmo_biquad_band_reject(double frequency, double q, double sample_rate);

/// A bell that is `octaves` wide where it has half of its decibels.
velmo_biquad_coefficients velmo_biquad_peak(double frequency, double decibels, double octaves, double sample_rate);

/// Filters interleaved frames with one state for each channel. `output` may be `input`.
void velmo_biquad_process(const velmo_biquad_coefficients* coefficients, velmo_biquad_state* states, uint8_t channels,
                          const float* input, float* output, uint32_t frames);
