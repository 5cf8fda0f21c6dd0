// Converts a continuous stream to another sample rate. Applies a low-pass filter, and then the interpolation of
// velmo_interpolation.h.
//
// The output is delayed by a fixed number of input frames: see the constant velmo_interpolation_frames_after. The
// result doesn't depend on the length of the blocks. Not thread-safe. You can move the structure to another address.
#pragma once

#include "dsp/velmo_biquad.h"
#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_hermite_resampler
{
    const velmo_memory_functions* memory_functions;
    float* history;                    ///< The last input frames, after the low-pass filter.
    velmo_biquad_state* filter_states; ///< One state for each channel.
    velmo_biquad_coefficients low_pass;
    double input_sample_rate;
    /// In fixed point. The integer part is the number of input frames that have to be read before the next output
    /// frame.
    uint64_t phase;
    uint64_t step; ///< In fixed point. The number of input frames for each output frame.
    uint64_t target_step;
    uint32_t transition_frames; ///< The number of output frames until `step` reaches `target_step`.
    uint8_t channels;
    bool in_transition;
};

struct velmo_resampler_transfer
{
    const float* input;
    float* output;
    /// The length of `input`. velmo_hermite_resampler_estimate_input_frames() returns how many frames are needed. If
    /// `input` is shorter, silence is added. If it is longer, the rest isn't read.
    uint32_t input_frames;
    uint32_t output_frames;
};

/// `ratio` is the output rate divided by the input rate.
/// Errors: velmo_error_invalidinput (the number of channels isn't from 1 to 16, or the ratio isn't from 1/256 to 256),
/// velmo_error_outofmemory.
[[nodiscard]] velmo_result velmo_hermite_resampler_initialize(velmo_hermite_resampler* resampler, uint8_t channels,
                                                              const velmo_memory_functions* memory, double ratio,
                                                              double input_sample_rate);
void velmo_hermite_resampler_destroy(velmo_hermite_resampler* resampler);

// All functions below can be called on the audio thread. They don't lock, allocate or access files.

/// Changes the ratio gradually over the next `transition_frames` output frames. Errors: velmo_error_invalidinput.
[[nodiscard]] velmo_result velmo_hermite_resampler_set_ratio(velmo_hermite_resampler* resampler, double ratio,
                                                             uint32_t transition_frames);

/// Returns the exact number of input frames that the next `output_frames` frames need.
uint32_t velmo_hermite_resampler_estimate_input_frames(const velmo_hermite_resampler* resampler,
                                                       uint32_t output_frames);
uint32_t velmo_hermite_resampler_estimate_input_frames_transition(const velmo_hermite_resampler* resampler,
                                                                  uint32_t output_frames);
uint32_t velmo_hermite_resampler_estimate_input_frames_no_transition(const velmo_hermite_resampler* resampler,
                                                                     uint32_t output_frames);

/// Writes `transfer->output_frames` frames. Chooses one of the two functions below, depending on whether the ratio is
/// changing.
void velmo_hermite_resampler_process_samples(velmo_hermite_resampler* resampler,
                                             const velmo_resampler_transfer* transfer);
void velmo_hermite_resampler_process_samples_transition(velmo_hermite_resampler* resampler,
                                                        const velmo_resampler_transfer* transfer);
void velmo_hermite_resampler_process_samples_no_transition(velmo_hermite_resampler* resampler,
                                                           const velmo_resampler_transfer* transfer);
