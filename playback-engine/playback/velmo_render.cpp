#include "playback/velmo_render.h"

#include "mixer/velmo_denormals.h"
#include "mixer/velmo_mixer.h"
#include "mixer/velmo_slot_tasks.h"
#include "music/velmo_music_playback.h"
#include "sfz/velmo_sfz_render.h"
#include "streaming/velmo_streaming.h"

#include <algorithm>
#include <span>

namespace
{

uint32_t samples_per_block(const velmo_mixer* mixer)
{
    return uint32_t{mixer->current_frames_per_buffer} * mixer->channels;
}

/// Calls `work`, which renders one block. Afterwards, all buffers return to the pool, even if `work` has failed.
template <typename Work>
velmo_result render_block(velmo_mixer* mixer, Work work)
{
    // A callback of a running render mustn't start another render. The second render would release the buffers of the
    // first one.
    if (mixer->is_rendering)
        return velmo_error_forbidden;

    const velmo_denormal_guard flush_denormals;
    mixer->is_rendering = true;
    const velmo_result result = work();
    velmo_mixer_release_all_buffers(mixer);
    mixer->is_rendering = false;
    velmo_mixer_finish_streaming_block(mixer);
    return result;
}

/// Renders a generator. If a patch has its own destination bus, its audio is added to this bus. `mix` receives the
/// audio of all other patches, or null if they are silent.
velmo_result render_generator(const velmo_generator* generator, velmo_buffer** mix)
{
    velmo_sfz_player* player = generator->player;
    velmo_sfz_player_find_waiting_events(player);
    velmo_sfz_player_attempt_to_combine_buffers(player);
    while (velmo_sfz_player_need_more_data(player))
    {
        if (const velmo_result result = velmo_sfz_player_issue_read_requests(player))
            return result;
        velmo_sfz_player_attempt_to_combine_buffers(player);
    }
    *mix = velmo_sfz_player_get_mixed_buffer(player);
    return velmo_success;
}

velmo_result add_generator_signal(velmo_mixer* mixer, velmo_bus* bus)
{
    const velmo_generator* generator = &mixer->generators[bus->generator_index];
    if (velmo_generator_is_detached(generator))
        return velmo_success;

    velmo_buffer* mix = nullptr;
    const velmo_result result = render_generator(generator, &mix);
    if (mix)
        velmo_mixer_deliver_buffer(mix, &bus->input_buffers[0]);
    return result;
}

velmo_result add_owner_signal(velmo_mixer* mixer, velmo_bus* bus)
{
    if (bus->kind == velmo_bus_kind_user)
        return velmo_success;
    return bus->kind == velmo_bus_kind_track ? velmo_mixer_add_track_signal(mixer, bus)
                                             : add_generator_signal(mixer, bus);
}

velmo_result add_input_signal(velmo_mixer* mixer, velmo_bus* bus)
{
    if (!bus->input_buffer)
        return velmo_success;
    velmo_buffer* input = velmo_mixer_get_buffer(mixer);
    if (!input)
        return velmo_error_unknown;
    std::copy_n(bus->input_buffer, samples_per_block(mixer), velmo_buffer_get(input));
    velmo_mixer_deliver_buffer(input, &bus->input_buffers[0]);
    return velmo_success;
}

velmo_result gather_signals(velmo_mixer* mixer)
{
    for (velmo_bus& bus : mixer->buses)
    {
        if (const velmo_result result = add_owner_signal(mixer, &bus))
            return result;
        if (const velmo_result result = add_input_signal(mixer, &bus))
            return result;
    }
    return velmo_success;
}

/// For each bus, finds the last slot that has to be processed. This slot can be empty: if another bus sends audio to an
/// empty slot, this audio still has to be added to the bus.
void find_last_slots(velmo_mixer* mixer)
{
    for (velmo_bus& bus : mixer->buses)
        bus.last_slot = 0;

    for (velmo_bus& bus : mixer->buses)
    {
        for (uint8_t slot = 0; slot < velmo_slots_per_bus; ++slot)
        {
            const velmo_bus_slot& record = bus.slots[slot];
            if (record.type != velmo_slot_type_empty)
                bus.last_slot = std::max(bus.last_slot, slot);
            if (velmo_bus_slot_is_send(record))
            {
                velmo_bus& target = mixer->buses[record.target_bus];
                target.last_slot = std::max(target.last_slot, record.target_slot);
            }
        }
    }
}

void finish_bus(velmo_mixer* mixer, velmo_bus* bus, velmo_output_callback callback, void* user_data)
{
    if (velmo_buffer* signal = bus->input_buffers[0]; signal && callback)
    {
        const velmo_audio_buffer audio{velmo_buffer_get(signal), mixer->current_frames_per_buffer, mixer->channels};
        // Copy the name, because the callback may rename the bus.
        char name[velmo_bus_name_capacity];
        velmo_bus_get_name(bus, name);
        callback(mixer, &audio, name, user_data);
    }

    for (velmo_buffer*& buffer : bus->input_buffers)
    {
        if (buffer)
            velmo_mixer_release_buffer(buffer);
        buffer = nullptr;
    }
}

velmo_result run_tasks(velmo_mixer* mixer, velmo_output_callback callback, void* user_data)
{
    const int32_t* order = nullptr;
    int32_t task_count = 0;
    velmo_task_processor_get_tasks(&mixer->task_processor, &order, &task_count);
    find_last_slots(mixer);

    for (const int32_t task : std::span(order, task_count))
    {
        uint32_t bus_index = 0;
        uint8_t slot = 0;
        velmo_get_bus_slot_from_task_id(task, &bus_index, &slot);
        if (const velmo_result result = velmo_mixer_run_slot(mixer, bus_index, slot))
            return result;
        if (velmo_bus* bus = &mixer->buses[bus_index]; slot == bus->last_slot)
            finish_bus(mixer, bus, callback, user_data);
    }
    return velmo_success;
}

velmo_result render_buses(velmo_mixer* mixer, velmo_output_callback callback, void* user_data)
{
    if (const velmo_result result = velmo_task_processor_prepare(&mixer->task_processor))
        return result;
    velmo_mixer_begin_music_block(mixer);
    if (const velmo_result result = gather_signals(mixer))
        return result;
    velmo_mixer_complete_theme_change(mixer);
    if (const velmo_result result = run_tasks(mixer, callback, user_data))
        return result;
    velmo_mixer_finish_music_block(mixer);
    return velmo_success;
}

velmo_result render_detached(velmo_mixer* mixer, const velmo_generator* generator, float* samples,
                             uint16_t* sample_count)
{
    velmo_buffer* mix = nullptr;
    if (const velmo_result result = render_generator(generator, &mix))
        return result;
    *sample_count = mix ? static_cast<uint16_t>(samples_per_block(mixer)) : 0;
    if (mix)
        std::copy_n(mix->samples.data, *sample_count, samples);
    return velmo_success;
}

} // namespace

velmo_result velmo_mixer_render_buffer(velmo_mixer* mixer, velmo_output_callback callback, void* user_data)
{
    const velmo_lock_guard lock(&mixer->mixer_lock);
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    return render_block(mixer, [&] { return render_buses(mixer, callback, user_data); });
}

velmo_result velmo_mixer_generator_render_buffer(velmo_mixer* mixer, const char* name, float* samples,
                                                 uint16_t* sample_count)
{
    if (!samples || !sample_count || *sample_count < samples_per_block(mixer))
        return velmo_error_invalidinput;
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    const velmo_generator* generator = velmo_mixer_find_generator(mixer, name);
    if (!generator)
        return velmo_error_generatornotfound;
    if (!velmo_generator_is_detached(generator))
        return velmo_error_forbidden;
    return render_block(mixer, [&] { return render_detached(mixer, generator, samples, sample_count); });
}

void velmo_mixer_stop_after_failed_render(velmo_mixer* mixer, velmo_result result)
{
    if (result == velmo_success || result == velmo_error_notrunning)
        return;
    // A callback of a render may have tried to start another render. This second render fails, but velmo_stop() does
    // nothing in this case, and the first render continues.
    static_cast<void>(velmo_stop(mixer));
}
