// Converts a continuous stream to another rate: a low-pass filter, then the kernel of velmo_interpolation.h.
//
// The output lags the input by velmo_interpolation_frames_after input frames and does not depend on how the stream
// is cut into calls. One thread at a time; the record may be moved.
#pragma once

#include "dsp/velmo_biquad.h"
#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_hermite_resampler
{
    const velmo_memory_functions* memory_functions;
    float* history;                    ///< The latest filtered input frames.
    velmo_biquad_state* filter_states; ///< One for each channel.
    velmo_biquad_coefficients low_pass;
    double input_sample_rate;
    uint64_t phase; ///< Fixed point; its whole frames must be taken in before the next output frame.
    uint64_t step;  ///< Fixed point: input frames for each output frame.
    uint64_t target_step;
    uint32_t transition_frames; ///< Output frames until `step` has reached `target_step`.
    uint8_t channels;
    bool in_transition;
};

struct velmo_resampler_transfer
{
    const float* input;
    float* output;
    uint32_t input_frames; ///< What the estimate asks for; missing frames count as silence, further ones are not read.
    uint32_t output_frames;
};

/// `ratio` is the output rate over the input rate. Errors: invalidinput (no channel, more than 16, a ratio outside
/// 1/256 to 256), outofmemory.
[[nodiscard]] velmo_result velmo_hermite_resampler_initialize(velmo_hermite_resampler* resampler, uint8_t channels,
                                                              const velmo_memory_functions* memory, double ratio,
                                                              double input_sample_rate);
void velmo_hermite_resampler_destroy(velmo_hermite_resampler* resampler);

// Audio thread, all that follow: no locks, no allocation, no files.

/// Glides to another ratio over so many output frames. Errors: invalidinput.
[[nodiscard]] velmo_result velmo_hermite_resampler_set_ratio(velmo_hermite_resampler* resampler, double ratio,
                                                             uint32_t transition_frames);

/// Exactly the input frames that the next `output_frames` frames take.
uint32_t velmo_hermite_resampler_estimate_input_frames(const velmo_hermite_resampler* resampler,
                                                       uint32_t output_frames);
uint32_t velmo_hermite_resampler_estimate_input_frames_transition(const velmo_hermite_resampler* resampler,
                                                                  uint32_t output_frames);
uint32_t velmo_hermite_resampler_estimate_input_frames_no_transition(const velmo_hermite_resampler* resampler,
                                                                     uint32_t output_frames);

/// Writes exactly the transfer's output frames, with the variant that `in_transition` asks for.
void velmo_hermite_resampler_process_samples(velmo_hermite_resampler* resampler,
                                             const velmo_resampler_transfer* transfer);
void velmo_hermite_resampler_process_samples_transition(velmo_hermite_resampler* resampler,
                                                        const velmo_resampler_transfer* transfer);
void velmo_hermite_resampler_process_samples_no_transition(velmo_hermite_resampler* resampler,
                                                           const velmo_resampler_transfer* transfer);
