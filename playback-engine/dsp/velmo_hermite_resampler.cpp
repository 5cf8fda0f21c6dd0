/*
 * Converts audio in runs. For each run, `phase` and `step` tell how many input frames are needed;
 * these are filtered, appended to the last sixteen filtered frames and interpolated. The newest
 * sixteen are then kept for the next run. The estimates use the same arithmetic as the processing,
 * so ask for the estimate before you process the same block. While the ratio changes, a run is one
 * output frame long, because `step` changes after each frame.
 */
#include "dsp/velmo_hermite_resampler.h"

#include "dsp/velmo_interpolation.h"
#include "runtime/velmo_memory.h"
#include "velmo.h"

#include <algorithm>
#include <numbers>

namespace
{

constexpr uint32_t history_frames = velmo_interpolation_taps;
constexpr uint32_t largest_ratio = 256;
/// process_run() reads at most this many input frames at once. This is enough for at least one output frame at every
/// ratio.
constexpr uint32_t run_frames = 2 * largest_ratio;

// NaN fails the comparison and is refused. The limits keep `step` from 1/256 to 256 frames, so it
// is never zero when it is used as a divisor.
bool is_valid_ratio(double ratio)
{
    return ratio >= 1.0 / largest_ratio && ratio <= largest_ratio;
}

void set_target_ratio(velmo_hermite_resampler* resampler, double ratio, uint32_t transition_frames)
{
    const double rate = resampler->input_sample_rate;
    // The cutoff is half the output rate, but at most 0.4 times the input rate. From 44100 Hz to
    // 8000 Hz it is 4000 Hz; to 48000 Hz it is 17640 Hz.
    resampler->low_pass = velmo_biquad_low_pass(std::min(0.4, 0.5 * ratio) * rate, std::numbers::sqrt2 / 2.0, rate);
    resampler->target_step = velmo_position_from_frames(1.0 / ratio);
    resampler->transition_frames = transition_frames;
    resampler->in_transition = transition_frames > 0;
    // Without a transition, glide() isn't called, so `step` has to jump here. With one, it starts
    // from its current value, even if an earlier transition hasn't ended.
    if (!resampler->in_transition)
        resampler->step = resampler->target_step;
}

/// Called after each output frame while the ratio changes. Moves `step` closer to `target_step`.
void glide(velmo_hermite_resampler* resampler)
{
    // The subtraction wraps if the step has to fall. The cast turns the result into a negative
    // distance.
    const auto distance = static_cast<int64_t>(resampler->target_step - resampler->step);
    // Divides the remaining distance by the remaining frames. The last division is by 1, so `step`
    // lands exactly on the target, whatever was rounded off before. `transition_frames` mustn't be
    // 0 here.
    resampler->step += distance / resampler->transition_frames;
    resampler->in_transition = --resampler->transition_frames > 0;
}

/// Advances `phase` by `output_frames` output frames. Returns the number of input frames that these output frames need.
uint32_t advance(velmo_hermite_resampler* resampler, uint32_t output_frames)
{
    const uint32_t taken = velmo_hermite_resampler_estimate_input_frames_no_transition(resampler, output_frames);
    // Counts the position from the last frame taken. With phase 1, step 0.5 and three output
    // frames, the positions are 1, 1.5 and 2. Two frames are taken, and the phase becomes 1 + 1.5
    // - 2 = 0.5, so the next output frame needs no new input.
    resampler->phase += output_frames * resampler->step - taken * velmo_position_one;
    return taken;
}

void take_input(velmo_hermite_resampler* resampler, velmo_resampler_transfer* rest, float* samples, uint32_t frames)
{
    const uint32_t available = std::min(frames, rest->input_frames);
    float* end = std::copy_n(rest->input, available * resampler->channels, samples);
    std::fill_n(end, (frames - available) * resampler->channels, 0.0f);
    rest->input += available * resampler->channels;
    rest->input_frames -= available;
    // The added silence is filtered too. The history holds filtered frames, so each input frame
    // passes through the filter only once.
    velmo_biquad_process(&resampler->low_pass, resampler->filter_states, resampler->channels, samples, samples, frames);
}

/// Writes the next `output_frames` frames. Then updates `rest`, which describes the remaining input and output. Choose
/// `output_frames` so that at most `run_frames` input frames are needed.
void process_run(velmo_hermite_resampler* resampler, velmo_resampler_transfer* rest, uint32_t output_frames)
{
    const uint8_t channels = resampler->channels;
    const uint64_t position = resampler->phase;
    const uint32_t taken = advance(resampler, output_frames);

    float window[(history_frames + run_frames) * velmo_max_channels];
    take_input(resampler, rest, std::copy_n(resampler->history, history_frames * channels, window), taken);
    // Position 0 is at index 7 of the window. The last output frame has the whole position
    // `taken`, so it reads up to index 7 + taken + 8, which is the last frame filled.
    velmo_interpolate(window + velmo_interpolation_frames_before * channels, channels, position, resampler->step,
                      rest->output, output_frames);
    // If fewer than sixteen frames were taken, this also keeps part of the old history.
    std::copy_n(window + taken * channels, history_frames * channels, resampler->history);

    rest->output += output_frames * channels;
    rest->output_frames -= output_frames;
}

} // namespace

// Stores the pointer `memory`, which must stay valid until the resampler is destroyed. `phase`
// starts at 1, so the first output frame takes one input frame, preceded by silent history.
velmo_result velmo_hermite_resampler_initialize(velmo_hermite_resampler* resampler, uint8_t channels,
                                                const velmo_memory_functions* memory, double ratio,
                                                double input_sample_rate)
{
    *resampler = {.memory_functions = memory,
                  .input_sample_rate = input_sample_rate,
                  .phase = velmo_position_one,
                  .channels = channels};
    // Checked before anything is allocated, so there is nothing to release after this error.
    if (channels == 0 || channels > velmo_max_channels || !is_valid_ratio(ratio))
        return velmo_error_invalidinput;

    resampler->history = velmo_allocate_zeroed<float>(memory, history_frames * channels);
    resampler->filter_states = velmo_allocate_zeroed<velmo_biquad_state>(memory, channels);
    if (!resampler->history || !resampler->filter_states)
    {
        // One of the two allocations may have succeeded and has to be released.
        velmo_hermite_resampler_destroy(resampler);
        return velmo_error_outofmemory;
    }
    set_target_ratio(resampler, ratio, 0);
    return velmo_success;
}

void velmo_hermite_resampler_destroy(velmo_hermite_resampler* resampler)
{
    velmo_deallocate(resampler->memory_functions, resampler->history);
    velmo_deallocate(resampler->memory_functions, resampler->filter_states);
    *resampler = {};
}

velmo_result velmo_hermite_resampler_set_ratio(velmo_hermite_resampler* resampler, double ratio,
                                               uint32_t transition_frames)
{
    if (!is_valid_ratio(ratio))
        return velmo_error_invalidinput;
    set_target_ratio(resampler, ratio, transition_frames);
    return velmo_success;
}

uint32_t velmo_hermite_resampler_estimate_input_frames(const velmo_hermite_resampler* resampler, uint32_t output_frames)
{
    return resampler->in_transition
               ? velmo_hermite_resampler_estimate_input_frames_transition(resampler, output_frames)
               : velmo_hermite_resampler_estimate_input_frames_no_transition(resampler, output_frames);
}

// Rehearses the transition on a copy, in the same order as the processing. The copy shares the
// buffers, but advance() and glide() only change its numbers.
uint32_t velmo_hermite_resampler_estimate_input_frames_transition(const velmo_hermite_resampler* resampler,
                                                                  uint32_t output_frames)
{
    velmo_hermite_resampler rehearsal = *resampler;
    uint32_t taken = 0;
    for (; output_frames > 0 && rehearsal.in_transition; --output_frames)
    {
        taken += advance(&rehearsal, 1);
        glide(&rehearsal);
    }
    return taken + advance(&rehearsal, output_frames);
}

uint32_t velmo_hermite_resampler_estimate_input_frames_no_transition(const velmo_hermite_resampler* resampler,
                                                                     uint32_t output_frames)
{
    if (output_frames == 0)
        return 0;
    // The last frame is `output_frames - 1` steps after `phase`; for zero frames, this would wrap.
    // The result must be less than 2^32, which at step 256 allows about 16.7 million output
    // frames.
    return velmo_position_whole_frames(resampler->phase + (output_frames - 1) * resampler->step);
}

void velmo_hermite_resampler_process_samples(velmo_hermite_resampler* resampler,
                                             const velmo_resampler_transfer* transfer)
{
    if (resampler->in_transition)
        velmo_hermite_resampler_process_samples_transition(resampler, transfer);
    else
        velmo_hermite_resampler_process_samples_no_transition(resampler, transfer);
}

void velmo_hermite_resampler_process_samples_transition(velmo_hermite_resampler* resampler,
                                                        const velmo_resampler_transfer* transfer)
{
    velmo_resampler_transfer rest = *transfer;
    while (rest.output_frames > 0 && resampler->in_transition)
    {
        process_run(resampler, &rest, 1);
        glide(resampler);
    }
    // If the block ends during the transition, no output frames are left and this writes nothing.
    velmo_hermite_resampler_process_samples_no_transition(resampler, &rest);
}

void velmo_hermite_resampler_process_samples_no_transition(velmo_hermite_resampler* resampler,
                                                           const velmo_resampler_transfer* transfer)
{
    velmo_resampler_transfer rest = *transfer;
    while (rest.output_frames > 0)
    {
        // After a run, `phase` is a fraction plus one step, so it is less than 257 and the
        // subtraction can't wrap. With phase 1 and step 256, 1 + 511 / 256 gives two frames, at
        // positions 1 and 257.
        const uint64_t fitting = 1 + (run_frames * velmo_position_one - resampler->phase) / resampler->step;
        process_run(resampler, &rest, static_cast<uint32_t>(std::min<uint64_t>(fitting, rest.output_frames)));
    }
}
