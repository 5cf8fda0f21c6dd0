/*
 * Contains the memory functions of the engine and the basic settings of the mixer. Each memory
 * request goes through `call_allocator`, which takes the allocation lock if necessary and then
 * calls the program's own function. The flags that decide this are atomic, because requests can
 * come from any thread without the mixer lock. The other settings are plain fields.
 */
#include "mixer/velmo_mixer.h"

#include <atomic>

namespace
{

/// Calls the allocator that the program has passed to velmo_initialize(). If the allocator isn't marked as thread-safe,
/// locks a mutex, so that only one thread at a time uses the allocator.
template <typename Call>
auto call_allocator(void* user_data, Call call)
{
    auto* mixer = static_cast<velmo_mixer*>(user_data);
    // The flags are read for each request, so a change applies to the requests that follow it.
    if (velmo_mixer_get_allocator_flags(mixer) & velmo_allocator_flag_thread_safe)
        return call(mixer->memory_functions);
    const velmo_lock_guard lock(&mixer->allocation_lock);
    return call(mixer->memory_functions);
}

} // namespace

void* velmo_safe_malloc(uint64_t size, void* mixer)
{
    // `mixer` is the user data of the engine's allocator. The program's function gets the
    // program's own `user_data` instead.
    return call_allocator(mixer, [=](const auto& memory) { return memory.malloc(size, memory.user_data); });
}

void velmo_safe_free(void* pointer, void* mixer)
{
    call_allocator(mixer, [=](const auto& memory) { memory.free(pointer, memory.user_data); });
}

void* velmo_safe_realloc(void* pointer, uint64_t size, void* mixer)
{
    return call_allocator(mixer, [=](const auto& memory) { return memory.realloc(pointer, size, memory.user_data); });
}

velmo_result velmo_mixer_set_allocator_flags(velmo_mixer* mixer, uint32_t flags)
{
    std::atomic_ref(mixer->allocator_flags).store(flags);
    return velmo_success;
}

uint32_t velmo_mixer_get_allocator_flags(velmo_mixer* mixer)
{
    return std::atomic_ref(mixer->allocator_flags).load();
}

velmo_result velmo_mixer_set_sample_rate(velmo_mixer* mixer, uint32_t sample_rate)
{
    if (sample_rate < velmo_min_sample_rate || sample_rate > velmo_max_sample_rate)
        return velmo_error_invalidinput;
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    // Setting the same rate again must not recreate the effects.
    if (sample_rate == mixer->sample_rate)
        return velmo_success;

    // This step can fail, so it comes before the assignment. After an error, `sample_rate` still
    // has its old value.
    if (const velmo_result result = velmo_mixer_recreate_effects(mixer, sample_rate))
        return result;
    mixer->sample_rate = sample_rate;
    return velmo_success;
}

uint32_t velmo_mixer_get_sample_rate(const velmo_mixer* mixer)
{
    return mixer->sample_rate;
}

uint8_t velmo_mixer_get_channels(const velmo_mixer* mixer)
{
    return mixer->channels;
}

uint16_t velmo_mixer_get_current_frames_per_buffer(const velmo_mixer* mixer)
{
    return mixer->current_frames_per_buffer;
}

velmo_result velmo_mixer_set_predictive_prefetching(velmo_mixer* mixer, int32_t pages)
{
    // Accepts every value, even while the mixer is running, so the result is always success.
    mixer->predictive_prefetching = pages;
    return velmo_success;
}

int32_t velmo_mixer_get_predictive_prefetching(const velmo_mixer* mixer)
{
    return mixer->predictive_prefetching;
}

void velmo_mixer_set_offline(velmo_mixer* mixer, bool offline)
{
    mixer->is_offline = offline;
}
