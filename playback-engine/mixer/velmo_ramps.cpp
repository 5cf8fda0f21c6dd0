/*
 * Keeps the ramps in one sorted list without duplicates, and writes their values to the sends and
 * effects. Because the list is sorted by bus first, then by slot and parameter, the ramps of a bus
 * or of a slot are always neighbours, so a binary search finds them and one erase removes them.
 * Whatever changes the list must keep this order, or the searches fail.
 */
#include "mixer/velmo_ramps.h"

#include "mixer/velmo_mixer.h"

#include <algorithm>
#include <tuple>

namespace
{

auto key_of(const velmo_tweener& tweener)
{
    return std::tuple(tweener.bus_index, tweener.slot, tweener.parameter);
}

auto slot_of(const velmo_tweener& tweener)
{
    return std::tuple(tweener.bus_index, tweener.slot);
}

uint32_t index_of(const velmo_mixer* mixer, const velmo_tweener* tweener)
{
    return static_cast<uint32_t>(tweener - mixer->tweeners.data);
}

void remove_all(velmo_mixer* mixer, std::span<const velmo_tweener> tweeners)
{
    velmo_vector_erase(&mixer->tweeners, index_of(mixer, tweeners.data()), static_cast<uint32_t>(tweeners.size()));
}

/// Returns `amount * numerator / denominator`, rounded up.
uint32_t scale_up(uint64_t amount, uint32_t numerator, uint32_t denominator)
{
    // Rounds up, so a short time doesn't become 0: 1 ms at 44100 Hz is (44100 + 999) / 1000 = 45
    // frames. The 64-bit `amount` keeps the product from overflowing, and results that are too
    // large become UINT32_MAX.
    return static_cast<uint32_t>(std::min<uint64_t>((amount * numerator + denominator - 1) / denominator, UINT32_MAX));
}

} // namespace

velmo_result velmo_mixer_add_or_update_tweener(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot, int16_t parameter,
                                               velmo_effect_parameter start, velmo_effect_parameter target,
                                               uint32_t milliseconds, uint32_t delay_frames)
{
    const uint32_t frames = scale_up(milliseconds, mixer->sample_rate, 1000);
    const auto delay = static_cast<int32_t>(std::min<uint32_t>(delay_frames, INT32_MAX));
    const velmo_tweener tweener{bus_index, slot, parameter, start, target, delay, frames, frames};

    // The events in the queue may start ramps later, during a render, when no memory should be allocated. So always
    // keep room for one ramp per waiting event.
    if (!mixer->is_rendering &&
        !velmo_vector_grow(&mixer->tweeners, uint64_t{mixer->tweeners.size} + mixer->pending_events.size + 1))
        return velmo_error_outofmemory;

    // Searches only after the list has grown, because growing can move the elements. If the key
    // exists, its ramp is overwritten. Otherwise the new ramp goes before the first larger key:
    // (1, 2, 1) is inserted between (1, 1, 0) and (1, 2, 4).
    velmo_tweener* place = std::ranges::lower_bound(mixer->tweeners, key_of(tweener), {}, key_of);
    if (place == mixer->tweeners.end() || key_of(*place) != key_of(tweener))
        place = velmo_vector_insert(&mixer->tweeners, index_of(mixer, place));
    if (!place)
        return velmo_error_outofmemory;
    *place = tweener;
    return velmo_success;
}

velmo_tweener* velmo_mixer_find_tweener(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot, int16_t parameter)
{
    // Keys are unique, so the range holds one ramp at most.
    const auto found = std::ranges::equal_range(mixer->tweeners, std::tuple(bus_index, slot, parameter), {}, key_of);
    return found.empty() ? nullptr : found.data();
}

std::span<velmo_tweener> velmo_mixer_find_slot_tweeners(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    return std::ranges::equal_range(mixer->tweeners, std::tuple(bus_index, slot), {}, slot_of);
}

uint32_t velmo_mixer_get_remaining_ramp_milliseconds(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot,
                                                     int16_t parameter)
{
    const velmo_tweener* tweener = velmo_mixer_find_tweener(mixer, bus_index, slot, parameter);
    // The delay counts too: 480 frames after a delay of 100 at 48000 Hz are 12.08 ms, which gives
    // 13.
    return tweener ? scale_up(uint64_t{tweener->remaining_frames} + tweener->delay, 1000, mixer->sample_rate) : 0;
}

void velmo_mixer_apply_tweener(velmo_mixer* mixer, const velmo_tweener* tweener)
{
    velmo_bus_slot& slot = mixer->buses[tweener->bus_index].slots[tweener->slot];
    const velmo_effect_parameter setting = velmo_tweener_get_current_setting(tweener);
    if (tweener->parameter == velmo_tweener_send_volume)
    {
        slot.volume = setting.value.as_double;
        return;
    }
    // If the effect refuses the value, it keeps its old one. The error can't be reported here, because the function
    // that started the ramp has already returned.
    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, &slot);
    effect->set_parameter(slot.instance, static_cast<uint8_t>(tweener->parameter), setting, effect->instance_user_data);
}

void velmo_mixer_finish_tweeners(velmo_mixer* mixer)
{
    for (velmo_tweener& tweener : mixer->tweeners)
    {
        // With no delay and no frames left, the current setting of the ramp is its target, even if
        // the ramp hasn't begun yet.
        tweener.delay = 0;
        tweener.remaining_frames = 0;
        velmo_mixer_apply_tweener(mixer, &tweener);
    }
    velmo_vector_clear(&mixer->tweeners);
}

void velmo_mixer_remove_tweener(velmo_mixer* mixer, const velmo_tweener* tweener)
{
    if (tweener)
        remove_all(mixer, {tweener, 1});
}

void velmo_mixer_remove_slot_tweeners(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    // If the slot has no ramps, the empty range still points into the list, and nothing is erased.
    remove_all(mixer, velmo_mixer_find_slot_tweeners(mixer, bus_index, slot));
}

void velmo_mixer_tweeners_hook_bus_removal(velmo_mixer* mixer, uint32_t bus_index)
{
    // Must happen before the indices change, or the ramps of the next bus would get the same index
    // as those of the removed one. Lowering all higher indices by one keeps the list sorted: after
    // bus 1 is removed, 0, 1, 3 becomes 0, 2.
    remove_all(mixer, std::ranges::equal_range(mixer->tweeners, bus_index, {}, &velmo_tweener::bus_index));
    for (velmo_tweener& tweener : mixer->tweeners)
        if (tweener.bus_index > bus_index)
            --tweener.bus_index;
}
