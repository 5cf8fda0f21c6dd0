// The filter of a voice, for stereo frames. It is a state-variable filter with trapezoidal integrators, which unlike a
// biquad stays quiet and stable however fast its cutoff moves. Audio thread: no locks, no allocation, no files.
#pragma once

#include "sfz/velmo_sfz_opcode_index.h"

#include <array>
#include <cstdint>

struct velmo_sfz_filter
{
    velmo_sfz_fil_type type;
    float damping; ///< 1 / Q.
    float gain;    ///< Of each integrator; this is the cutoff.
    std::array<float, 2> band_state;
    std::array<float, 2> low_state;
};

/// `resonance` is the height in dB of the peak of a two-pole low or high pass; with 0 they are 3 dB down at the cutoff.
void velmo_sfz_filter_initialize(velmo_sfz_filter* filter, velmo_sfz_fil_type type, double resonance);

/// The frequency is kept between 1 Hz and just below half the rate.
void velmo_sfz_filter_set_cutoff(velmo_sfz_filter* filter, double frequency, double sample_rate);

void velmo_sfz_filter_process(velmo_sfz_filter* filter, float* stereo, uint32_t frames);
