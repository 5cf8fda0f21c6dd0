#include "playback/velmo_background_rendering.h"

#include "dsp/velmo_hermite_resampler.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_action_preset.h"
#include "playback/velmo_lifecycle.h"
#include "playback/velmo_render.h"
#include "runtime/velmo_memory.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <span>

struct velmo_background_rendering_state
{
    velmo_mixer* mixer;

    // These members only change while the render thread isn't running. Protected by the mixer lock.
    velmo_thread thread;
    bool thread_running;
    bool is_resampling;
    uint32_t output_frames;

    // The render thread uses these members without a lock. Other threads may only read `output_buffer`, and only while
    // `buffer_ready` is true.
    velmo_hermite_resampler resampler;
    float* output_buffer;
    /// Receives the audio of the mixer. If this audio doesn't have to be resampled, this is the same pointer as
    /// `output_buffer`. Otherwise, it points to a later part of the same memory block.
    float* render_buffer;
    bool main_bus_received;

    std::atomic<bool> stop_requested;

    /// Protects the members below. A thread that also needs the mixer lock has to take the mixer lock first.
    velmo_mutex lock;
    velmo_condition_variable changed;
    /// How often the thread was stopped. With this number, a waiting reader notices a stop even if the thread has
    /// already been started again. Only changed while both locks are held.
    uint64_t stop_count;
    bool buffer_ready;
    velmo_result last_result;
};

namespace
{

using state_type = velmo_background_rendering_state;

constexpr uint32_t min_output_frames = 8;
constexpr uint32_t max_output_frames = 65536;
constexpr uint32_t spare_input_frames = 8;

std::span<float> output_block(const state_type* state)
{
    return {state->output_buffer, size_t{state->output_frames} * state->mixer->channels};
}

uint32_t count_input_frames(const state_type* state)
{
    return state->is_resampling ? velmo_hermite_resampler_estimate_input_frames(&state->resampler, state->output_frames)
                                : state->output_frames;
}

void velmo_background_buffer_callback(velmo_mixer*, const velmo_audio_buffer* audio, const char* bus, void* user_data)
{
    auto* state = static_cast<state_type*>(user_data);
    if (std::strcmp(bus, velmo_main_bus_name) != 0)
        return;
    std::copy_n(audio->samples, audio->frames * audio->channels, state->render_buffer);
    state->main_bus_received = true;
}

/// Renders one block. The caller must hold the mixer lock.
velmo_result render(state_type* state, uint32_t frames)
{
    velmo_mixer* mixer = state->mixer;
    if (frames > mixer->max_frames_per_buffer)
        return velmo_error_invalidinput;
    if (const velmo_result result =
            velmo_mixer_set_current_frames_per_buffer(mixer, static_cast<uint16_t>(frames), false))
        return result;

    state->main_bus_received = false;
    const velmo_result result = velmo_mixer_render_buffer(mixer, velmo_background_buffer_callback, state);
    // The callback isn't called if the main bus is silent. In this case, fill the buffer with zeros, because the
    // resampler needs a block of silence too. Without it, the output would be too short.
    if (!state->main_bus_received)
        std::fill_n(state->render_buffer, frames * mixer->channels, 0.0f);
    return result;
}

void convert(state_type* state, uint32_t input_frames)
{
    if (state->is_resampling)
    {
        const velmo_resampler_transfer transfer{state->render_buffer, state->output_buffer, input_frames,
                                                state->output_frames};
        velmo_hermite_resampler_process_samples(&state->resampler, &transfer);
    }
    for (float& sample : output_block(state))
        sample = std::clamp(sample, -1.0f, 1.0f);
}

/// Waits until a new block is needed, locks the mixer, and returns true. If the thread has to end, returns false
/// without locking the mixer.
bool wait_until_block_is_needed(state_type* state)
{
    {
        const velmo_lock_guard lock(&state->lock);
        while (state->buffer_ready && !state->stop_requested)
            velmo_condition_variable_wait(&state->changed, &state->lock);
    }
    while (!state->stop_requested)
        if (velmo_mutex_try_lock_for(&state->mixer->mixer_lock, 1))
            return true;
    return false;
}

void velmo_background_rendering_thread_function(void* argument)
{
    auto* state = static_cast<state_type*>(argument);
    for (velmo_result result = velmo_success; result == velmo_success && wait_until_block_is_needed(state);)
    {
        const uint32_t input_frames = count_input_frames(state);
        result = render(state, input_frames);
        velmo_mutex_unlock(&state->mixer->mixer_lock);
        if (result == velmo_success)
            convert(state, input_frames);
        else
            std::ranges::fill(output_block(state), 0.0f);

        const velmo_lock_guard lock(&state->lock);
        state->last_result = result;
        state->buffer_ready = true;
        velmo_condition_variable_broadcast(&state->changed);
    }
}

velmo_result allocate_buffers(state_type* state, uint32_t output_sample_rate)
{
    velmo_mixer* mixer = state->mixer;
    uint64_t frames = state->output_frames;
    if (output_sample_rate != mixer->sample_rate)
    {
        const double ratio = static_cast<double>(output_sample_rate) / mixer->sample_rate;
        if (const velmo_result result = velmo_hermite_resampler_initialize(
                &state->resampler, mixer->channels, &mixer->allocator, ratio, mixer->sample_rate))
            return result;
        state->is_resampling = true;
        if (count_input_frames(state) + spare_input_frames > mixer->max_frames_per_buffer)
            return velmo_error_forbidden;
        frames += mixer->max_frames_per_buffer;
    }

    state->output_buffer = velmo_allocate<float>(&mixer->allocator, frames * mixer->channels);
    if (!state->output_buffer)
        return velmo_error_outofmemory;
    state->render_buffer = state->output_buffer + (state->is_resampling ? output_block(state).size() : 0);
    return velmo_success;
}

void release_buffers(state_type* state)
{
    if (state->is_resampling)
        velmo_hermite_resampler_destroy(&state->resampler);
    velmo_deallocate(&state->mixer->allocator, state->output_buffer);
    state->is_resampling = false;
    state->output_buffer = nullptr;
}

velmo_result collect_block(state_type* state, uint64_t stop_count, float* samples)
{
    const velmo_lock_guard lock(&state->lock);
    while (state->stop_count == stop_count && !state->buffer_ready)
        velmo_condition_variable_wait(&state->changed, &state->lock);
    if (state->stop_count != stop_count)
        return velmo_error_notrunning;

    std::ranges::copy(output_block(state), samples);
    // After a failure, the thread has ended. Keep its last block, so that other readers get the error instead of
    // waiting forever for another block.
    state->buffer_ready = state->last_result != velmo_success;
    velmo_condition_variable_broadcast(&state->changed);
    return state->last_result;
}

} // namespace

velmo_result velmo_background_rendering_state_create(velmo_mixer* mixer, state_type** created)
{
    auto* state = velmo_allocate_zeroed<state_type>(&mixer->allocator);
    if (!state)
        return velmo_error_outofmemory;
    state->mixer = mixer;

    velmo_result result = velmo_mutex_initialize(&state->lock, false);
    if (result == velmo_success && (result = velmo_condition_variable_initialize(&state->changed)))
        velmo_mutex_destroy(&state->lock);
    if (result == velmo_success)
        *created = state;
    else
        velmo_deallocate(&mixer->allocator, state);
    return result;
}

void velmo_background_rendering_state_free(state_type* state)
{
    if (!state)
        return;
    velmo_condition_variable_destroy(&state->changed);
    velmo_mutex_destroy(&state->lock);
    velmo_deallocate(&state->mixer->allocator, state);
}

velmo_result velmo_background_rendering_state_initialize(state_type* state, uint32_t output_frames,
                                                         uint32_t output_sample_rate)
{
    velmo_mixer* mixer = state->mixer;
    const uint32_t frames = output_frames ? output_frames : mixer->current_frames_per_buffer;
    const uint32_t rate = output_sample_rate ? output_sample_rate : mixer->sample_rate;
    if (frames < min_output_frames || frames > max_output_frames || rate < velmo_min_sample_rate ||
        rate > velmo_max_sample_rate)
        return velmo_error_invalidinput;

    state->output_frames = frames;
    state->stop_requested = false;
    state->buffer_ready = false;
    velmo_result result = allocate_buffers(state, rate);
    if (result == velmo_success)
        result =
            velmo_thread_create(&state->thread, velmo_background_rendering_thread_function, state, &mixer->allocator);
    state->thread_running = result == velmo_success;
    if (!state->thread_running)
        release_buffers(state);
    return result;
}

void velmo_background_rendering_state_destroy(state_type* state)
{
    if (!state->thread_running)
        return;
    {
        const velmo_lock_guard lock(&state->lock);
        state->stop_requested = true;
        ++state->stop_count;
        velmo_condition_variable_broadcast(&state->changed);
    }
    velmo_thread_join(state->thread);
    state->thread_running = false;
    release_buffers(state);
}

bool velmo_background_rendering_state_is_running(const state_type* state)
{
    return state->thread_running;
}

velmo_result velmo_background_rendering_state_read(state_type* state, float* samples)
{
    velmo_mixer* mixer = state->mixer;
    uint64_t stop_count = 0;
    {
        const velmo_lock_guard lock(&mixer->mixer_lock);
        if (!velmo_mixer_is_running(mixer))
            return velmo_error_notrunning;
        if (!state->thread_running)
            return velmo_error_forbidden;
        if (!samples)
            return velmo_error_invalidinput;
        stop_count = state->stop_count;
    }

    const velmo_result result = collect_block(state, stop_count, samples);
    if (result != velmo_success)
    {
        const velmo_lock_guard lock(&mixer->mixer_lock);
        if (state->stop_count == stop_count)
            velmo_mixer_stop_after_failed_render(mixer, result);
    }
    return result;
}

velmo_result velmo_mixer_start_background_thread(velmo_mixer* mixer, uint32_t output_sample_rate,
                                                 uint32_t output_frames)
{
    const velmo_result result =
        velmo_background_rendering_state_initialize(mixer->background_rendering, output_frames, output_sample_rate);
    if (result != velmo_success)
        static_cast<void>(velmo_stop(mixer));
    return result;
}

velmo_result velmo_mixer_start_background(velmo_mixer* mixer, const velmo_event* initial_event,
                                          uint32_t output_sample_rate, uint32_t output_frames)
{
    if (const velmo_result result = velmo_mixer_start(mixer, initial_event))
        return result;
    return velmo_mixer_start_background_thread(mixer, output_sample_rate, output_frames);
}

velmo_result velmo_mixer_start_background_with_action_preset(velmo_mixer* mixer, const char* name,
                                                             uint32_t output_sample_rate, uint32_t output_frames)
{
    if (const velmo_result result = velmo_mixer_start_with_action_preset(mixer, name))
        return result;
    return velmo_mixer_start_background_thread(mixer, output_sample_rate, output_frames);
}
