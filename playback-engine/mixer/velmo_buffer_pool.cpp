#include "mixer/velmo_buffer_pool.h"

#include "mixer/velmo_mixer.h"

#include <algorithm>
#include <cassert>

namespace
{

/// Audio tracks play their files with blenders (`velmo_audio_segment_blender`). A blender needs one buffer to read into
/// and one to mix into. Only one blender renders at a time, so two buffers are enough for all of them.
constexpr uint32_t blender_buffers = 2;

bool is_free(const velmo_buffer& buffer)
{
    return (buffer.flags & velmo_buffer_flag_in_use) == 0;
}

/// Changes the number of buffers. If there isn't enough memory for more buffers, keeps the existing ones, so that a
/// running mixer can continue.
velmo_result resize_pool(velmo_mixer* mixer, uint32_t count)
{
    velmo_vector<velmo_buffer>* buffers = &mixer->buffers;
    const uint32_t kept = std::min(buffers->size, count);
    velmo_vector_erase(buffers, kept, buffers->size - kept);
    if (!velmo_vector_reserve(buffers, count))
        return velmo_error_outofmemory;

    for (; buffers->size < count; ++buffers->size)
    {
        if (const velmo_result result = velmo_buffer_initialize(buffers->end(), &mixer->allocator,
                                                                mixer->max_frames_per_buffer, mixer->channels))
        {
            velmo_vector_erase(buffers, kept, buffers->size - kept);
            return result;
        }
    }
    return velmo_success;
}

} // namespace

velmo_result velmo_mixer_allocate_buffers(velmo_mixer* mixer)
{
    uint32_t count = velmo_mixer_has_audio_tracks(mixer) ? blender_buffers : 0;
    for (velmo_bus& bus : mixer->buses)
    {
        const uint32_t inputs = velmo_bus_count_effect_inputs(&bus, velmo_slots_per_bus);
        // Even if the bus has no effects, `input_buffers` needs one element, because element 0 is the signal of the
        // bus.
        if (!velmo_vector_resize(&bus.input_buffers, std::max(inputs, 1u)))
            return velmo_error_outofmemory;
        std::ranges::fill(bus.input_buffers, nullptr);
        count += 1 + inputs;
    }
    return resize_pool(mixer, count);
}

uint32_t velmo_mixer_get_allocated_buffers(const velmo_mixer* mixer)
{
    return mixer->buffers.size;
}

uint32_t velmo_mixer_get_available_buffers(velmo_mixer* mixer)
{
    return static_cast<uint32_t>(std::ranges::count_if(mixer->buffers, is_free));
}

velmo_buffer* velmo_mixer_get_buffer(velmo_mixer* mixer)
{
    assert(velmo_mutex_is_held(&mixer->mixer_lock));
    velmo_buffer* buffer = std::ranges::find_if(mixer->buffers, is_free);
    if (buffer == mixer->buffers.end())
        return nullptr;
    buffer->flags |= velmo_buffer_flag_in_use;
    velmo_buffer_set_frames(buffer, mixer->current_frames_per_buffer);
    return buffer;
}

velmo_buffer* velmo_mixer_get_bus_buffer(velmo_mixer* mixer, uint32_t bus_index)
{
    velmo_buffer*& signal = mixer->buses[bus_index].input_buffers[0];
    if (!signal)
    {
        signal = velmo_mixer_get_buffer(mixer);
        if (signal)
            velmo_buffer_silence(signal);
    }
    return signal;
}

void velmo_mixer_release_buffer(velmo_buffer* buffer)
{
    buffer->flags &= ~velmo_buffer_flag_in_use;
}

void velmo_mixer_release_all_buffers(velmo_mixer* mixer)
{
    for (velmo_buffer& buffer : mixer->buffers)
        velmo_mixer_release_buffer(&buffer);
    for (velmo_bus& bus : mixer->buses)
        std::ranges::fill(bus.input_buffers, nullptr);
}
