#include "mixer/velmo_slot_tasks.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_ramps.h"

#include <algorithm>
#include <array>
#include <functional>
#include <span>

namespace
{

using effect_inputs = std::array<const float*, velmo_max_effect_inputs>;

/// Applies the current value of a ramp, unless the ramp is still waiting for its delay to pass. If the ramp has reached
/// its target, removes it and returns true.
bool apply_ramp(velmo_mixer* mixer, const velmo_tweener* ramp)
{
    if (ramp->delay > 0)
        return false;
    velmo_mixer_apply_tweener(mixer, ramp);
    if (!velmo_tweener_complete(ramp))
        return false;
    velmo_mixer_remove_tweener(mixer, ramp);
    return true;
}

/// Calls `step` for each ramp of the slot. `step` returns true if it has removed the ramp.
template <typename Step>
void for_each_ramp(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot, Step step)
{
    std::span<velmo_tweener> ramps = velmo_mixer_find_slot_tweeners(mixer, bus_index, slot);
    while (!ramps.empty())
        ramps = step(&ramps.front()) ? ramps.first(ramps.size() - 1) : ramps.subspan(1);
}

/// Advances the ramps of a slot by one block. Called if the slot has no audio to process, so that its ramps still end
/// on time.
void skip_block(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    const auto skip = [mixer](velmo_tweener* ramp)
    {
        velmo_tweener_advance(ramp, mixer->current_frames_per_buffer);
        return apply_ramp(mixer, ramp);
    };
    for_each_ramp(mixer, bus_index, slot, skip);
}

/// Sets the parameters of the effect for the next `frames` frames, and advances the ramps. Returns false if no
/// parameter was set, because all ramps are still waiting for their delay to pass.
bool step_ramps(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot, uint32_t frames)
{
    bool any_set = false;
    const auto step = [&](velmo_tweener* ramp)
    {
        any_set |= ramp->delay == 0;
        if (apply_ramp(mixer, ramp))
            return true;
        velmo_tweener_advance(ramp, frames);
        return false;
    };
    for_each_ramp(mixer, bus_index, slot, step);
    return any_set;
}

/// Lets the effect process one block. While ramps change its parameters, the block is divided into short pieces, and
/// the parameters are set before each piece.
void velmo_mixer_run_effect(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot, effect_inputs inputs, float* output)
{
    const velmo_bus_slot& record = mixer->buses[bus_index].slots[slot];
    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, &record);
    const uint32_t frames = mixer->current_frames_per_buffer;

    uint32_t processed = 0;
    const auto process_until = [&](uint32_t end)
    {
        const auto span = static_cast<uint16_t>(end - processed);
        effect->process(record.instance, inputs.data(), span, output, effect->instance_user_data);
        for (const float*& input : inputs)
            input += span * mixer->channels;
        output += span * mixer->channels;
        processed = end;
    };

    for (uint32_t stepped = 0; stepped < frames && !velmo_mixer_find_slot_tweeners(mixer, bus_index, slot).empty();)
    {
        const uint32_t step = std::min<uint32_t>(mixer->tweener_step_frames, frames - stepped);
        stepped += step;
        if (step_ramps(mixer, bus_index, slot, step))
            process_until(stepped);
    }
    if (processed < frames)
        process_until(frames);
}

velmo_result run_effect_slot(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    const velmo_bus& bus = mixer->buses[bus_index];
    const velmo_bus_slot& record = bus.slots[slot];
    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, &record);
    const std::span sent(&bus.input_buffers[velmo_bus_get_buffer_index(&bus, slot, 0)], effect->info.input_count);

    const bool has_input = bus.input_buffers[0] || std::ranges::any_of(sent, std::identity{});
    if (!has_input && effect->is_silent && effect->is_silent(record.instance, effect->instance_user_data))
    {
        skip_block(mixer, bus_index, slot);
        return velmo_success;
    }

    velmo_buffer* signal = velmo_mixer_get_bus_buffer(mixer, bus_index);
    if (!signal)
        return velmo_error_unknown;
    float* samples = velmo_buffer_get(signal);

    // If nothing was sent to an input of the effect, this input receives the signal of the bus.
    effect_inputs inputs;
    inputs.fill(samples);
    for (size_t input = 0; input < sent.size(); ++input)
        if (sent[input])
            inputs[input] = sent[input]->samples.data;
    velmo_mixer_run_effect(mixer, bus_index, slot, inputs, samples);
    return velmo_success;
}

velmo_buffer** target_element(velmo_mixer* mixer, const velmo_bus_slot& send)
{
    velmo_bus& target = mixer->buses[send.target_bus];
    if (send.type == velmo_slot_type_send)
        return &target.input_buffers[0];
    return &target.input_buffers[velmo_bus_get_buffer_index(&target, send.target_slot, send.input_index)];
}

velmo_result run_send_slot(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    const velmo_bus& bus = mixer->buses[bus_index];
    const velmo_buffer* signal = bus.input_buffers[0];
    if (!signal)
    {
        skip_block(mixer, bus_index, slot);
        return velmo_success;
    }

    const velmo_bus_slot& send = bus.slots[slot];
    velmo_buffer** target = target_element(mixer, send);
    velmo_tweener* ramp = velmo_mixer_find_tweener(mixer, bus_index, slot, velmo_tweener_send_volume);
    const bool is_unity = !ramp && send.volume == 0.0;
    if (is_unity && *target)
    {
        velmo_buffer_mix(*target, signal);
        return velmo_success;
    }

    velmo_buffer* copy = velmo_mixer_get_buffer(mixer);
    if (!copy)
        return velmo_error_unknown;
    velmo_buffer_copy(copy, signal);
    if (ramp)
    {
        velmo_buffer_set_volume_with_tweener(copy, ramp, mixer->tweener_step_frames);
        apply_ramp(mixer, ramp);
    }
    else if (!is_unity)
        velmo_buffer_set_volume(copy, send.volume);
    velmo_mixer_deliver_buffer(copy, target);
    return velmo_success;
}

} // namespace

velmo_result velmo_mixer_run_slot(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    const velmo_bus_slot& record = mixer->buses[bus_index].slots[slot];
    if (record.type == velmo_slot_type_effect)
        return run_effect_slot(mixer, bus_index, slot);
    return velmo_bus_slot_is_send(record) ? run_send_slot(mixer, bus_index, slot) : velmo_success;
}

void velmo_mixer_deliver_buffer(velmo_buffer* buffer, velmo_buffer** element)
{
    if (!*element)
    {
        *element = buffer;
        return;
    }
    velmo_buffer_mix(*element, buffer);
    velmo_mixer_release_buffer(buffer);
}
