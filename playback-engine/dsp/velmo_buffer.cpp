#include "dsp/velmo_buffer.h"

#include "dsp/velmo_tweener.h"
#include "runtime/velmo_utilities.h"

#include <algorithm>

namespace
{

void scale(float* samples, uint32_t count, double decibels)
{
    const auto gain = static_cast<float>(velmo_decibels_to_linear(decibels));
    for (uint32_t index = 0; index < count; ++index)
        samples[index] *= gain;
}

} // namespace

velmo_result velmo_buffer_initialize(velmo_buffer* buffer, const velmo_memory_functions* memory, uint32_t frames,
                                     uint8_t channels)
{
    *buffer = {.channels = channels};
    velmo_vector_initialize(&buffer->samples, memory);
    return velmo_vector_resize(&buffer->samples, frames * channels) ? velmo_success : velmo_error_outofmemory;
}

void velmo_buffer_destroy(velmo_buffer* buffer)
{
    velmo_vector_destroy(&buffer->samples);
}

void velmo_buffer_set_frames(velmo_buffer* buffer, uint32_t frames)
{
    const uint32_t count = std::min(frames * buffer->channels, buffer->samples.capacity);
    if (count == buffer->samples.size)
        return;
    buffer->samples.size = count;
    buffer->flags &= ~velmo_buffer_flag_silent;
}

float* velmo_buffer_get(velmo_buffer* buffer)
{
    buffer->flags &= ~velmo_buffer_flag_silent;
    return velmo_vector_front(&buffer->samples);
}

void velmo_buffer_silence(velmo_buffer* buffer)
{
    if (velmo_buffer_is_silent(buffer))
        return;
    std::ranges::fill(buffer->samples, 0.0f);
    buffer->flags |= velmo_buffer_flag_silent;
}

void velmo_buffer_copy(velmo_buffer* destination, const velmo_buffer* source)
{
    if (velmo_buffer_is_silent(source))
        velmo_buffer_silence(destination);
    else
        std::copy(source->samples.begin(), source->samples.end(), velmo_buffer_get(destination));
}

void velmo_buffer_mix(velmo_buffer* destination, const velmo_buffer* source)
{
    if (velmo_buffer_is_silent(source))
        return;
    if (velmo_buffer_is_silent(destination))
    {
        velmo_buffer_copy(destination, source);
        return;
    }
    float* sum = destination->samples.data;
    for (const float sample : source->samples)
        *sum++ += sample;
}

void velmo_buffer_set_volume(velmo_buffer* buffer, double decibels)
{
    if (!velmo_buffer_is_silent(buffer))
        scale(buffer->samples.data, buffer->samples.size, decibels);
}

void velmo_buffer_set_volume_with_tweener(velmo_buffer* buffer, velmo_tweener* tweener, uint16_t step_frames)
{
    const uint32_t frames = buffer->samples.size / buffer->channels;
    if (velmo_buffer_is_silent(buffer))
    {
        velmo_tweener_advance(tweener, frames);
        return;
    }
    for (uint32_t first = 0; first < frames; first += step_frames)
    {
        const uint32_t step = std::min<uint32_t>(step_frames, frames - first);
        const double decibels = velmo_tweener_get_current_setting(tweener).value.as_double;
        scale(buffer->samples.data + first * buffer->channels, step * buffer->channels, decibels);
        velmo_tweener_advance(tweener, step);
    }
}
