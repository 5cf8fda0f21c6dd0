/*
 * Finds slots by the name of their bus, and empties them. Clearing first looks up an occupied
 * slot, then takes one of two paths: a send loses its dependency in the task processor, while an
 * effect is freed and the sends to its inputs are cleared or converted. Both paths remove the
 * ramps of the slot and call the hook while the slot still has its content.
 */
#include "mixer/velmo_slot.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_ramps.h"

namespace
{

velmo_result clear_send(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot)
{
    velmo_bus_slot& send = mixer->buses[bus_index].slots[slot];
    const int32_t task = velmo_get_task_id_from_bus_slot(bus_index, slot);
    const int32_t target = velmo_get_task_id_from_bus_slot(send.target_bus, send.target_slot);
    // Comes first because it can fail, and then the slot is still unchanged. It also needs the
    // target, which is lost when the slot is emptied.
    if (const velmo_result result = velmo_task_processor_remove_dependency(&mixer->task_processor, task, target))
        return result;
    // A ramp that stayed in the list would later write its volume to this slot, whatever it
    // contains by then.
    velmo_mixer_remove_slot_tweeners(mixer, bus_index, slot);
    mixer->hooks->on_slot_clearing(mixer, bus_index, slot);
    send = {};
    return velmo_success;
}

/// Called after an effect was removed. If `clear` is true, removes all sends that led to the inputs of this effect.
/// Otherwise, turns them into normal sends to the slot.
velmo_result release_effect_input_sends(velmo_mixer* mixer, uint32_t effect_bus, uint8_t effect_slot, bool clear)
{
    for (uint32_t bus_index = 0; bus_index < mixer->buses.size; ++bus_index)
    {
        for (uint8_t slot = 0; slot < velmo_slots_per_bus; ++slot)
        {
            velmo_bus_slot& send = mixer->buses[bus_index].slots[slot];
            if (send.type != velmo_slot_type_effect_input_send || send.target_bus != effect_bus ||
                send.target_slot != effect_slot)
                continue;
            // Only the type changes. The send keeps its target, its volume and its ramps.
            if (!clear)
                send.type = velmo_slot_type_send;
            else if (const velmo_result result = clear_send(mixer, bus_index, slot))
                return result;
        }
    }
    return velmo_success;
}

} // namespace

velmo_result velmo_mixer_find_slot(velmo_mixer* mixer, const char* bus, uint8_t slot, velmo_slot_handle* handle)
{
    if (slot >= velmo_slots_per_bus)
        return velmo_error_invalidinput;
    // Positions count from 1, so 0 means that there is no such bus, and position 1 is `buses[0]`.
    const uint32_t position = velmo_mixer_find_bus_by_name(mixer, bus);
    if (!position)
        return velmo_error_busnotfound;
    *handle = {position - 1, &mixer->buses[position - 1].slots[slot]};
    return velmo_success;
}

velmo_result velmo_mixer_find_occupied_slot(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                            velmo_slot_handle* handle)
{
    if (const velmo_result result = velmo_mixer_find_slot(mixer, bus, slot, handle))
        return result;
    // `handle` is already filled in when the slot turns out to be empty.
    return handle->record->type == velmo_slot_type_empty ? velmo_error_slotempty : velmo_success;
}

velmo_result velmo_mixer_get_slot_type(velmo_mixer* mixer, const char* bus, uint8_t slot, velmo_slot_type* type)
{
    velmo_slot_handle handle;
    if (const velmo_result result = velmo_mixer_find_slot(mixer, bus, slot, &handle))
        return result;
    // `type` may be null if the caller only wants to know whether the bus and the slot exist.
    if (type)
        *type = handle.record->type;
    return velmo_success;
}

velmo_result velmo_mixer_clear_slot(velmo_mixer* mixer, const char* bus, uint8_t slot, bool clear_dependent_sends,
                                    bool allow_slot_0)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    // Checked before slot 0, so an unknown bus gives velmo_error_busnotfound even where slot 0 is
    // forbidden.
    if (!velmo_mixer_find_bus_by_name(mixer, bus))
        return velmo_error_busnotfound;
    if (slot == 0 && !allow_slot_0)
        return velmo_error_forbidden;
    velmo_slot_handle handle;
    if (const velmo_result result = velmo_mixer_find_occupied_slot(mixer, bus, slot, &handle))
        return result;

    if (velmo_bus_slot_is_send(*handle.record))
        return clear_send(mixer, handle.bus_index, slot);
    // The ramps must go before the effect is freed, since applying one calls the effect with the
    // instance in the slot.
    velmo_mixer_remove_slot_tweeners(mixer, handle.bus_index, slot);
    mixer->hooks->on_slot_clearing(mixer, handle.bus_index, slot);
    velmo_mixer_free_slot_effect(mixer, handle.record);
    return release_effect_input_sends(mixer, handle.bus_index, slot, clear_dependent_sends);
}
